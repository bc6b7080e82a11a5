#include "engine/Object.h"

// How a template becomes something that lives: its tree is copied, with every field of every component.

Object* Object::CopyTree() const {
  Object* copy = new Object(_name);
  _copy = copy;
  copy->position = position, copy->rotation = rotation, copy->scale = scale;
  copy->anchorMin = anchorMin, copy->anchorMax = anchorMax, copy->pivot = pivot, copy->size = size;
  copy->alpha = alpha, copy->grey = grey, copy->sorting = sorting, copy->order = order, copy->layer = layer;
  copy->_activeSelf = _activeSelf;
  std::vector<FieldRef> from, to;
  copy->_components.reserve(_components.size());
  for (const auto& component : _components) {
    auto& made = copy->_components.emplace_back(component->_class->make());
    made->_class = component->_class;
    made->object = copy;
    made->_enabled = component->_enabled;
    from.clear(), to.clear();
    component->_class->type->fields(component.get(), from);
    component->_class->type->fields(made.get(), to);
    for (std::size_t i = 0; i < from.size(); ++i) CopyField(to[i], from[i]);
  }
  copy->ChainRenderers();
  copy->_children.reserve(_children.size());
  for (const Object* child : _children) {
    if (child->_dying) continue;
    Object* below = child->CopyTree();
    below->_parent = copy;
    below->isRow = child->isRow;  // the copy itself may stand anywhere
    copy->_children.push_back(below);
  }
  return copy;
}

// References to what was copied as well now mean the copy.
void Object::LinkCopies(const Object* root) const {
  std::vector<FieldRef> fields;
  for (const auto& component : _copy->_components) {
    if (component->_class->links.empty()) continue;
    fields.clear();
    component->_class->type->fields(component.get(), fields);
    for (std::size_t i : component->_class->links) {
      std::size_t count = fields[i].type->kind == Type::List ? fields[i].type->count(fields[i].value) : 1;
      for (std::size_t k = 0; k < count; ++k) {
        FieldRef link = fields[i].type->kind == Type::List ? fields[i].type->item(fields[i].value, k) : fields[i];
        Object* target = link.type->linked(link.value);
        if (target && target->_copy && target->IsBelow(root)) link.type->link(link.value, target->_copy);
      }
    }
  }
  for (const Object* child : _children)
    if (child->_copy) child->LinkCopies(root);
}

void Object::ForgetCopies() const {
  _copy = nullptr;
  for (const Object* child : _children) child->ForgetCopies();
}

std::unique_ptr<Object> Object::Copy() const {
  std::unique_ptr<Object> copy(CopyTree());
  LinkCopies(this);
  ForgetCopies();
  return copy;
}

Object* Object::Clone(Object* parent) const {
  if (!parent) parent = _parent ? _parent : Scene::Root();
  Object* copy = Copy().release();
  copy->_parent = parent;
  parent->_children.push_back(copy);
  if (parent->IsBelow(Scene::Root())) {
    // Active before it is created: what OnCreated reads is true, and each component is enabled right after it.
    auto show = [](auto& self, Object* o, bool above) -> void {
      o->_active = above && o->_activeSelf;
      for (Object* child : o->_children) self(self, child, o->_active);
    };
    show(show, copy, parent->_active);
    copy->Awake();
  }
  return copy;
}
