#include "engine/Object.h"

#include <cassert>
#include <map>

#include "engine/Fetch.h"
#include "engine/Log.h"
#include "engine/Renderer.h"

// ---- fields of links
std::size_t detail::ComponentCount(Object* object) { return object ? object->Components().size() : 0; }
Component* detail::ComponentAt(Object* object, std::size_t index) { return object->Components()[index].get(); }
Object* detail::ObjectOf(Component* component) { return component->object; }

bool TypeOf<ActionLink>::Set(void* field, Object* object) {
  ActionLink& link = *static_cast<ActionLink*>(field);
  link._target = nullptr;
  if (!object || !link._action) return true;
  for (const auto& c : object->Components())
    if (link._action->accepts(c.get())) link._target = c.get();
  return link._target != nullptr;
}
Object* TypeOf<ActionLink>::Get(const void* field) {
  const ActionLink& link = *static_cast<const ActionLink*>(field);
  return link._target ? link._target->object : nullptr;
}

// ---- classes
std::span<const ClassEntry> EngineClasses();  // classes.cpp

namespace {
std::map<std::string_view, const ClassInfo& (*)()>& Classes() {
  static auto& all = []() -> auto& {
    auto& classes = *new std::map<std::string_view, const ClassInfo& (*)()>;
    for (const ClassEntry& entry : EngineClasses()) classes[entry.name] = entry.info;
    return classes;
  }();
  return all;
}
}  // namespace

void RegisterClasses(std::span<const ClassEntry> classes) {
  for (const ClassEntry& entry : classes) Classes()[entry.name] = entry.info;
}
const ClassInfo* FindClass(std::string_view name) {
  auto found = Classes().find(name);
  return found == Classes().end() ? nullptr : &found->second();
}
const Action* ClassInfo::FindAction(std::string_view wanted) const {
  for (const Action& action : actions)
    if (action.name == wanted) return &action;
  return nullptr;
}
void detail::FinishClass(ClassInfo& info) {
  auto component = info.make();
  std::vector<FieldRef> fields;
  info.type->fields(component.get(), fields);
  for (std::size_t i = 0; i < fields.size(); ++i) {
    const Type* item = fields[i].type->kind == Type::List ? fields[i].type->itemType : fields[i].type;
    if (item->kind == Type::Link) info.links.push_back(i);
  }
}

// ---- layers
std::uint8_t LayerOf(std::string_view name) {
  static std::vector<std::string> names{"Default"};
  auto found = std::find(names.begin(), names.end(), name);
  if (found == names.end()) {
    if (names.size() >= 32) return 0;  // as many as a mask has bits
    found = names.emplace(names.end(), name);
  }
  return static_cast<std::uint8_t>(found - names.begin());
}

namespace {
std::vector<std::string>& SortingNames() {
  static std::vector<std::string> names{"Default"};
  return names;
}
}  // namespace
void NameSortingLayers(std::vector<std::string> names) { SortingNames() = std::move(names); }
std::int8_t SortingOf(std::string_view name) {
  const auto& names = SortingNames();
  auto found = std::find(names.begin(), names.end(), name);
  if (found == names.end()) found = std::find(names.begin(), names.end(), "Default");
  return static_cast<std::int8_t>(found - names.begin());
}

// ---- the scene
struct Scene::State {
  Object root{"Scene"};
  std::vector<Component*> frame, late;  // in the order of creation, with gaps until the frame ends
  std::vector<Ref<Object>> dying;
  std::vector<Ref<Component>> dyingComponents;
  bool hasGaps = false;

  State() { root._active = true; }

  void Join(Component* c) {
    if (c->_class->onFrame || c->_class->onFirstFrame) {
      c->_frameSlot = static_cast<int>(frame.size());
      frame.push_back(c);
    }
    if (c->_class->onLateFrame) {
      c->_lateSlot = static_cast<int>(late.size());
      late.push_back(c);
    }
  }
  void Leave(Component* c) {
    if (c->_frameSlot >= 0) frame[static_cast<std::size_t>(c->_frameSlot)] = nullptr;
    if (c->_lateSlot >= 0) late[static_cast<std::size_t>(c->_lateSlot)] = nullptr;
    hasGaps |= c->_frameSlot >= 0 || c->_lateSlot >= 0;
  }
  void CloseGaps() {
    std::erase(frame, nullptr);
    std::erase(late, nullptr);
    for (std::size_t i = 0; i < frame.size(); ++i) frame[i]->_frameSlot = static_cast<int>(i);
    for (std::size_t i = 0; i < late.size(); ++i) late[i]->_lateSlot = static_cast<int>(i);
    hasGaps = false;
  }
};
Scene::State& Scene::Get() {
  static auto& state = *new State;
  return state;
}
Object* Scene::Root() { return &Get().root; }

Object* Scene::Make(std::string name, Object* parent) {
  Object* made = new Object(std::move(name));
  made->SetParent(parent ? parent : Root());
  return made;
}

Object* Scene::Find(std::string_view address) {
  std::size_t slash = address.find('/');
  Object* first = Root()->FindBelow(address.substr(0, slash));
  return first && slash != address.npos ? first->Find(address.substr(slash + 1)) : first;
}

namespace {
Component* At(const std::vector<Component*>& all, std::size_t i) {
  constexpr std::size_t AHEAD = 8, READ = 320;  // bytes, of what actors and their clips read of themselves
  if (i + AHEAD < all.size()) Fetch(all[i + AHEAD], READ);
  return all[i];
}
}  // namespace

void Scene::StepFrame() {
  auto& frame = Get().frame;
  for (std::size_t i = 0, n = frame.size(); i < n; ++i) {
    Component* c = At(frame, i);
    if (!c || !c->_running) continue;
    if (!c->_hadFirstFrame) {
      c->_hadFirstFrame = true;
      c->OnFirstFrame();
      if (frame[i] != c || !c->_running) continue;
    }
    c->OnFrame();
  }
}

void Scene::StepLateFrame() {
  auto& late = Get().late;
  for (std::size_t i = 0, n = late.size(); i < n; ++i)
    if (Component* c = At(late, i); c && c->_running) c->OnLateFrame();
}

void Scene::EndFrame() {
  State& state = Get();
  for (std::size_t i = 0; i < state.dying.size(); ++i)
    if (Object* object = state.dying[i].Get()) delete object;
  state.dying.clear();
  for (std::size_t i = 0; i < state.dyingComponents.size(); ++i) {
    Component* component = state.dyingComponents[i].Get();
    if (!component) continue;
    component->SetEnabled(false);
    component->OnDestroyed();
    state.Leave(component);
    Object* object = component->object;
    std::erase_if(object->_components, [&](const auto& c) { return c.get() == component; });
    object->ChainRenderers();
  }
  state.dyingComponents.clear();
  if (state.hasGaps) state.CloseGaps();
}

void Scene::Clear() {
  Object* root = Root();
  while (!root->_children.empty()) delete root->_children.back();
  EndFrame();
}

// ---- components
void Component::SetEnabled(bool on) {
  _enabled = on;
  if (_created) Refresh();
}

void Component::Refresh() {
  bool run = _enabled && object->IsActive();
  if (run == _running) return;
  _running = run;
  if (run) {
    OnEnabled();
  } else {
    OnDisabled();
    active.End();
  }
}

// ---- objects
Object::Object(std::string name) : _name(std::move(name)) {}

Object::~Object() {
  RefreshActive(false);
  while (!_children.empty()) delete _children.back();
  for (std::size_t i = 0; i < _components.size(); ++i)
    if (_components[i]->_created) _components[i]->OnDestroyed();
  Scene::State& scene = Scene::Get();
  for (const auto& component : _components) scene.Leave(component.get());
  Unlink();
}

// What came last often goes first.
void Object::Unlink() {
  if (!_parent) return;
  auto& all = _parent->_children;
  all.erase(std::find(all.rbegin(), all.rend(), this).base() - 1);
  _parent = nullptr;
}

std::string Object::Path() const { return _parent && _parent->_parent ? _parent->Path() + "/" + _name : _name; }

void Object::SetParent(Object* parent, bool keepWorldPlace) {
  assert(parent && !parent->IsBelow(this));
  Affine world = keepWorldPlace ? World() : Affine{};
  Unlink();
  _parent = parent;
  parent->_children.push_back(this);
  if (keepWorldPlace) {
    SetWorldPosition(world.at);
    Affine above = parent->World();
    rotation = world.Degrees() - above.Degrees();
    float from = above.Scale();
    if (from > 0) scale *= world.Scale() / (from * std::max(1e-6f, std::sqrt(std::abs(scale.x * scale.y))));
  }
  RefreshActive(parent->_active);
}

int Object::SiblingIndex() const {
  if (!_parent) return 0;
  const auto& all = _parent->_children;
  return static_cast<int>(std::find(all.begin(), all.end(), this) - all.begin());
}

void Object::SetSiblingIndex(int index) {
  if (!_parent) return;
  auto& all = _parent->_children;
  std::erase(all, this);
  index = std::clamp(index, 0, static_cast<int>(all.size()));
  all.insert(all.begin() + index, this);
}

Object* Object::Find(std::string_view path) const {
  std::size_t slash = path.find('/');
  for (Object* child : _children)
    if (child->_name == path.substr(0, slash)) {
      if (slash == path.npos) return child;
      if (Object* found = child->Find(path.substr(slash + 1))) return found;
    }
  return nullptr;
}

Object* Object::FindBelow(std::string_view name) const {
  for (Object* child : _children) {
    if (child->_name == name) return child;
    if (Object* found = child->FindBelow(name)) return found;
  }
  return nullptr;
}

bool Object::IsBelow(const Object* ancestor) const {
  for (const Object* o = this; o; o = o->_parent)
    if (o == ancestor) return true;
  return false;
}

void Object::SetActive(bool on) {
  if (_activeSelf == on) return;
  _activeSelf = on;
  if (_parent) RefreshActive(_parent->_active);
}

// Callbacks may change the tree, so it is walked by position.
void Object::RefreshActive(bool parentActive) {
  bool active = parentActive && _activeSelf;
  if (active == _active) return;
  _active = active;
  for (std::size_t i = 0; i < _children.size(); ++i) _children[i]->RefreshActive(active);
  for (std::size_t i = 0; i < _components.size() && _active == active; ++i)
    if (_components[i]->_created) _components[i]->Refresh();
}

void Object::Destroy() {
  if (_dying) return;
  _dying = true;
  Scene::Get().dying.push_back(this);
}

void Object::EndLives() {
  life.End();
  for (const auto& component : _components) component->life.End();
  for (Object* child : _children) child->EndLives();
}

Component* Object::Add(const ClassInfo& info) {
  auto& component = _components.emplace_back(info.make());
  component->_class = &info;
  component->object = this;
  ChainRenderers();
  Component* added = component.get();
  if (_parent && IsBelow(Scene::Root())) Awake();
  return added;
}

void Object::Remove(Component* component) { Scene::Get().dyingComponents.push_back(component); }

void Object::PutFirst(const Component* component) {
  auto place =
      std::find_if(_components.begin(), _components.end(), [&](const auto& c) { return c.get() == component; });
  std::rotate(_components.begin(), place, place + 1);
  ChainRenderers();
}

void Object::ChainRenderers() {
  _renderer = nullptr;
  for (std::size_t i = _components.size(); i-- > 0;)
    if (_components[i]->_class->draws) {
      auto* renderer = static_cast<Renderer*>(_components[i].get());
      renderer->_next = std::exchange(_renderer, renderer);
    }
}

void Object::Awake() {
  for (std::size_t i = 0; i < _children.size(); ++i) _children[i]->Awake();
  Scene::State& scene = Scene::Get();
  for (std::size_t i = 0; i < _components.size(); ++i) {
    Component* component = _components[i].get();
    if (component->_created) continue;
    component->_created = true;
    scene.Join(component);
    component->OnCreated();
    component->Refresh();
  }
}

// ---- places
glm::vec2 Object::Size() const {
  if (anchorMin == anchorMax || !_parent) return size;
  return size + (anchorMax - anchorMin) * _parent->Size();
}

glm::vec2 Object::Anchor(glm::vec2 parentSize, glm::vec2 parentPivot) const {
  return (anchorMin + (anchorMax - anchorMin) * pivot - parentPivot) * parentSize;
}

Affine Object::Local() const { return Whole({.size = _parent ? _parent->Size() : glm::vec2{0, 0}}).world; }

Object::Place Object::Whole() const { return Whole(_parent ? _parent->Whole() : Place()); }

Object::Place Object::Whole(const Place& parent) const {
  Place own{.size = size};
  glm::vec2 at = position;
  if (parent.size != glm::vec2{0, 0}) {
    at += Anchor(parent.size, _parent->pivot);
    own.size += (anchorMax - anchorMin) * parent.size;
  }
  own.world = parent.world.With(at, rotation, scale * pressed);
  return own;
}

void Object::SetWorldPosition(glm::vec2 at) {
  if (!_parent) {
    position = at;
    return;
  }
  position = _parent->ToLocal(at) - Anchor(_parent->Size(), _parent->pivot);
}

bool Object::Covers(glm::vec2 at) const {
  glm::vec2 whole = Size(), from = -pivot * whole;
  return at.x >= from.x && at.y >= from.y && at.x <= from.x + whole.x && at.y <= from.y + whole.y;
}

EXPORT_CLASS(Component)
