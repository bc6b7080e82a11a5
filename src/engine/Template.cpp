/*
 * Turns XML texts into trees of objects, keeps each tree as a prototype under its name and copies
 * it into the scene on demand. FindPrototype is the centre: it looks into the cache, fetches the
 * source, lets a TemplateReader build the tree and stores the result with its problems, even if
 * the reading failed. A `Use` element leads from the reader back into FindPrototype, so templates
 * nest by recursion. The cache, the added texts and the name checks are shared by all callers,
 * without a lock. Name checks belong before the first reading, since a cached template is not
 * checked again.
 */
#include "engine/Template.h"

#include <map>
#include <memory>
#include <pugixml.hpp>
#include <set>

#include "engine/Log.h"
#include "engine/Pack.h"

namespace {
struct Source {
  std::string file, text;
};
struct Prototype {
  std::unique_ptr<Object> root;  // never part of the scene; Clone makes the living ones
  // Kept beside the tree, so that CheckTemplates can also tell what was wrong in a template read
  // long before.
  std::vector<std::string> problems;
};
struct Known {
  std::map<std::string, Source, std::less<>> texts;  // beside those of the pack
  // A template that could not be parsed stands here too, with an empty root.
  std::map<std::string, Prototype, std::less<>> read;
  // The key is the kind that a field's type names in `refers`.
  std::map<std::string, NameCheck, std::less<>> checks;
};
// Made at the first call and never destroyed, so it does not depend on the order in which statics
// come and go.
Known& All() {
  static auto& all = *new Known;
  return all;
}

// The packer puts the file into a comment in front.
bool FindSource(std::string_view name, Source& source) {
  // Added texts win over the pack, so a test can put its own template in place of a packed one.
  if (auto found = All().texts.find(name); found != All().texts.end()) {
    source = found->second;
    return true;
  }
  std::string_view text = GamePack().FindText("template/" + std::string(name));
  if (text.empty()) return false;
  source = {"content/" + std::string(text.substr(4, text.find("-->") - 4)), std::string(text)};
  return true;
}

// A place as two corners, in shares from 0 to 1 with y upwards. Equal corners are a point, as in
// "top"; different ones span a line or, with "fill", everything.
struct Corner {
  std::string_view name;
  glm::vec2 min, max;
};
constexpr Corner ANCHORS[] = {
    {"center", {.5f, .5f}, {.5f, .5f}}, {"top", {.5f, 1}, {.5f, 1}},     {"bottom", {.5f, 0}, {.5f, 0}},
    {"left", {0, .5f}, {0, .5f}},       {"right", {1, .5f}, {1, .5f}},   {"top left", {0, 1}, {0, 1}},
    {"top right", {1, 1}, {1, 1}},      {"bottom left", {0, 0}, {0, 0}}, {"bottom right", {1, 0}, {1, 0}},
    {"fill", {0, 0}, {1, 1}},           {"fill top", {0, 1}, {1, 1}},    {"fill bottom", {0, 0}, {1, 0}},
    {"fill left", {0, 0}, {0, 1}},      {"fill right", {1, 0}, {1, 1}},  {"fill middle", {0, .5f}, {1, .5f}},
};
}  // namespace

// Reads one template, once. It keeps references to the source and to the list of problems, so both
// must outlive it. A problem costs just the attribute or the element it is about; the reading goes
// on with the next one.
class TemplateReader {
 public:
  TemplateReader(const Source& source, std::vector<std::string>& problems) : _source(source), _problems(problems) {}

  std::unique_ptr<Object> Read(std::string_view name) {
    pugi::xml_document document;
    auto result = document.load_buffer(_source.text.data(), _source.text.size());
    if (!result) {
      Problem(result.offset, result.description());
      return nullptr;
    }
    // The root has no parent, so `bind` and `click` find nothing beyond the template they are
    // written in, not even in a template that uses it.
    auto root = ReadElement(document.document_element(), nullptr);
    if (!root) return nullptr;
    // Comes after the attributes and so replaces a `name` given on the root element.
    root->SetName(std::string(name));
    // Children bind themselves upwards, so gaps can be told only when the whole tree stands.
    FindGaps(*root);
    return root;
  }

 private:
  void Problem(std::ptrdiff_t offset, std::string_view what) {
    auto line =
        1 + std::count(_source.text.begin(),
                       _source.text.begin() + std::clamp<std::ptrdiff_t>(offset, 0, std::ssize(_source.text)), '\n');
    _problems.push_back(fmt::format("{}:{}: {}", _source.file, line, what));
  }
  template <class... A>
  void Problem(const pugi::xml_node& node, fmt::format_string<A...> text, A&&... args) {
    Problem(node.offset_debug(), fmt::format(text, std::forward<A>(args)...));
  }

  // Builds the object of an element with everything below it. nullptr means that the element is
  // left out together with its children. The caller owns the result, although the parent already
  // lists it.
  std::unique_ptr<Object> ReadElement(const pugi::xml_node& node, Object* parent) {
    std::string_view element = node.name();
    std::unique_ptr<Object> object;
    if (element == "Use") {
      std::string_view used = node.attribute("template").value();
      // Also nullptr if the used template is still being read further up, so a template inside
      // itself ends with this message instead of an endless recursion.
      const Object* prototype = FindPrototype(used);
      if (!prototype) {
        Problem(node, "there is no template '{}'", used);
        return nullptr;
      }
      object = prototype->Copy();
    } else {
      object = std::make_unique<Object>(std::string(element));
      if (element != "Node" && !AddComponent(node, *object, element)) return nullptr;
    }
    if (parent) {
      // The link must stand before the attributes are read, since Bind climbs along it. No failure
      // returns after this point, so the parent never lists an object that was dropped.
      object->_parent = parent;
      parent->_children.push_back(object.get());
    }
    // A list that a child binds itself into is filled from above, so children come after the place and the fields.
    ReadAttributes(node, *object, element == "Use" ? "template" : "");
    for (const auto& child : node.children()) {
      if (child.type() != pugi::node_element) continue;
      // `Set` works below any element, but in the order of the file: it cannot find a child that
      // is written after it.
      if (std::string_view(child.name()) == "Set")
        ReadSet(child, *object);
      else if (auto made = ReadElement(child, object.get()))
        made.release();  // its parent owns it
    }
    return object;
  }

  // Changes an object that is already built, mostly one that came with a used template. It takes
  // the same attributes as an element and may add components too.
  void ReadSet(const pugi::xml_node& node, const Object& object) {
    const std::string_view path = node.attribute("child").value();
    if (Object* child = object.Find(path))
      ReadAttributes(node, *child, "child");
    else
      Problem(node, "'{}' has no child '{}'", object.Name(), path);
  }

  // Goes over the attributes twice, so that their order in the file does not matter. `except` is
  // the one that the caller has used up itself.
  void ReadAttributes(const pugi::xml_node& node, Object& object, std::string_view except) {
    // Components named by an attribute exist before any field is set.
    for (const auto& attribute : node.attributes()) {
      std::string_view name = attribute.name();
      std::size_t dot = name.find('.');
      // Asking first keeps Button.sound and Button.enabled on one Button.
      if (dot != name.npos && !ComponentOf(object, name.substr(0, dot)))
        AddComponent(node, object, name.substr(0, dot));
    }
    // A click needs something to receive it. This comes after the loop, so that a component added
    // there which has such a field is used and no second one is made.
    if (node.attribute("click") && !FieldOf(object, "click").type) AddComponent(node, object, "Button");
    for (const auto& attribute : node.attributes())
      if (attribute.name() != except) ReadAttribute(node, object, attribute.name(), attribute.value());
  }

  bool AddComponent(const pugi::xml_node& node, Object& object, std::string_view name) {
    const ClassInfo* info = FindClass(name);
    if (!info) {
      Problem(node, "there is no class '{}'", name);
      return false;
    }
    object.Add(*info);
    return true;
  }
  // Compares the exact name of the class; a derived class is not found under the name of its base.
  static Component* ComponentOf(const Object& object, std::string_view name) {
    for (const auto& c : object.Components())
      if (c->Class().name == name) return c.get();
    return nullptr;
  }
  // The first component with such a field wins. A field without a type means that there is none.
  static FieldRef FieldOf(const Object& object, std::string_view name) {
    for (const auto& c : object.Components())
      if (FieldRef field = FindField(*c->Class().type, c.get(), name); field.type) return field;
    return {nullptr, nullptr};
  }

  // Offers the object's own values as fields, so that FromText reads them like those of
  // components. The table holds addresses inside this very object and is therefore built for each
  // call.
  static FieldRef OwnField(Object& object, std::string_view name) {
    const std::pair<std::string_view, FieldRef> OWN[] = {
        {"pos", {&TypeOf<glm::vec2>::type, &object.position}}, {"size", {&TypeOf<glm::vec2>::type, &object.size}},
        {"pivot", {&TypeOf<glm::vec2>::type, &object.pivot}},  {"scale", {&TypeOf<glm::vec2>::type, &object.scale}},
        {"rot", {&TypeOf<float>::type, &object.rotation}},     {"alpha", {&TypeOf<float>::type, &object.alpha}},
        {"grey", {&TypeOf<float>::type, &object.grey}},        {"active", {&TypeOf<bool>::type, &object._activeSelf}}};
    const auto found = std::find_if(std::begin(OWN), std::end(OWN), [&](const auto& own) { return own.first == name; });
    return found == std::end(OWN) ? FieldRef{nullptr, nullptr} : found->second;
  }
  void ReadOwn(const pugi::xml_node& node, const FieldRef& field, std::string_view name, std::string_view value) {
    if (!FromText(field, value))
      Problem(node, "{}=\"{}\" is {}", name, value,
              field.type->kind == Type::Bool ? "neither true nor false" : "no number");
  }

  // The object's own names are tried first. A component's field called `size` is thus reached only
  // with its class in front, as Class.size.
  void ReadAttribute(const pugi::xml_node& node, Object& object, std::string_view name, std::string_view value) {
    if (name == "name") return object.SetName(std::string(value));
    if (name == "bind") return Bind(node, object, value);
    if (name == "anchor") return ReadAnchor(node, object, value);
    if (name == "sorting") return void(object.sorting = SortingOf(value));
    if (name == "layer") {
      object.layer = LayerOf(value);
      // 0 belongs to "Default"; for another name it means that no layer was left for it.
      if (object.layer == 0 && value != "Default") Problem(node, "layer=\"{}\" is one layer too many", value);
      return;
    }
    if (name == "order") {
      int order = 0;
      if (!ParseInt(value, order)) return Problem(node, "order=\"{}\" is no whole number", value);
      object.order = static_cast<std::int16_t>(order);
      return;
    }
    if (const FieldRef own = OwnField(object, name); own.type) return ReadOwn(node, own, name, value);

    // Without a dot all components are asked. With one, "Button.sound" splits at 6 into the class
    // "Button" and its field "sound".
    const std::size_t dot = name.find('.');
    if (dot == name.npos) return SetField(node, object, FieldOf(object, name), name, value);
    Component* component = ComponentOf(object, name.substr(0, dot));
    if (!component) return;  // told before
    const std::string_view member = name.substr(dot + 1);
    // Belongs to every component and not to the fields of its class, so FindField is not asked.
    if (member == "enabled") return ReadOwn(node, {&TypeOf<bool>::type, &component->_enabled}, name, value);
    SetField(node, object, FindField(*component->Class().type, component, member), name, value);
  }

  // An action is bound to a component above, anything else is read from the text.
  void SetField(const pugi::xml_node& node, Object& object, const FieldRef& field, std::string_view name,
                std::string_view value) {
    if (!field.type) return Problem(node, "'{}' has no field '{}'", node.name(), name);
    if (field.type->linkClass == "Action") return BindAction(node, object, field, value);
    if (!FromText(field, value)) return Problem(node, "{}=\"{}\" does not fit the field", name, value);
    // The value is already in the field here: an unknown name is told but stays. An empty value
    // and a kind without a check pass.
    auto check = All().checks.find(field.type->refers);
    if (check != All().checks.end() && !value.empty() && !check->second(value))
      Problem(node, "{}=\"{}\": there is no such {}", name, value, field.type->refers);
  }

  // Takes one of the names or one or two points: "0 .2/1 .8" gives the corners 0 .2 and 1 .8, a
  // single point serves as both.
  void ReadAnchor(const pugi::xml_node& node, Object& object, std::string_view value) {
    for (const Corner& corner : ANCHORS)
      if (corner.name == value) {
        object.anchorMin = corner.min, object.anchorMax = corner.max;
        return;
      }
    std::vector<glm::vec2> both;  // "0 .2/1 .8"
    if (!FromText({&TypeOf<std::vector<glm::vec2>>::type, &both}, value) || both.empty() || both.size() > 2)
      return Problem(node, "anchor=\"{}\" is no place", value);
    object.anchorMin = both.front(), object.anchorMax = both.back();
  }

  // Starts at the parent, never at the object itself. The nearest field of that name decides, even
  // if it turns out not to fit; the search does not go on above it.
  void Bind(const pugi::xml_node& node, Object& object, std::string_view name) {
    for (Object* above = object._parent; above; above = above->_parent) {
      FieldRef field = FieldOf(*above, name);
      if (!field.type) continue;
      if (field.type->kind == Type::List && field.type->itemType->kind == Type::Link) {
        // Each child that binds itself lengthens the list by one: with 2 items it grows to 3 and
        // the object goes into item 2. The new item is empty, so "bound twice" concerns single
        // links.
        std::size_t count = field.type->count(field.value);
        field.type->resize(field.value, count + 1);
        field = field.type->item(field.value, count);
      }
      if (field.type->kind != Type::Link) return Problem(node, "'{}' of '{}' holds no object", name, above->Name());
      if (field.type->linked(field.value)) return Problem(node, "'{}' is bound twice", name);
      if (!field.type->link(field.value, &object)) Problem(node, "'{}' needs a {}", name, field.type->linkClass);
      return;
    }
    Problem(node, "nothing above has a field '{}'", name);
  }

  // Unlike Bind this starts at the object itself, so a component beside the field may offer the
  // operation.
  void BindAction(const pugi::xml_node& node, Object& object, const FieldRef& field, std::string_view name) {
    for (Object* above = &object; above; above = above->_parent)
      for (const auto& c : above->Components())
        if (const Action* action = c->Class().FindAction(name)) {
          field.As<ActionLink>().Set(c.get(), action);
          return;
        }
    Problem(node, "nothing above has an operation '{}'", name);
  }

  // Fields that nobody bound, in this template and in what it uses.
  void FindGaps(const Object& object) {
    for (const auto& c : object.Components()) {
      std::vector<FieldRef> fields;
      c->Class().type->fields(c.get(), fields);
      // `links` holds indices that fit both fields() and names(). Lists and optional links may
      // stay empty. The message has no line, because objects do not know their element.
      for (std::size_t i : c->Class().links)
        if (fields[i].type->kind == Type::Link && !fields[i].type->optional && !fields[i].type->linked(fields[i].value))
          _problems.push_back(fmt::format("{}: '{}' of {} '{}' is not bound", _source.file, c->Class().type->names()[i],
                                          c->Class().name, object.Name()));
    }
    for (const Object* child : object.Children()) FindGaps(*child);
  }

  const Source& _source;
  std::vector<std::string>& _problems;
};

// Answers from the cache or reads the template now. The pointer belongs to the cache and is valid
// until AddTemplate or ForgetTemplates empties it.
const Object* FindPrototype(std::string_view name) {
  static std::set<std::string, std::less<>> reading;  // a template that uses itself would never end
  auto& read = All().read;
  auto found = read.find(name);
  if (found != read.end()) return found->second.root.get();
  Source source;
  if (reading.contains(name) || !FindSource(name, source)) return nullptr;
  // The name must be marked while Read runs, because a `Use` in the template calls this function
  // again.
  reading.emplace(name);
  Prototype prototype;
  prototype.root = TemplateReader(source, prototype.problems).Read(name);
  reading.erase(reading.find(name));
  // Logged here, at the one reading; later calls return from the cache before they get this far.
  for (const std::string& problem : prototype.problems) Log::Error("{0}", problem);
  // Templates used by this one were stored during Read; a map keeps its entries in place when
  // others are added.
  return read.emplace(name, std::move(prototype)).first->second.root.get();
}

// Without a parent the copy goes below the root of the scene. A template that could not be parsed
// has no prototype either and counts as missing here.
Object* Instantiate(std::string_view name, Object* parent) {
  const Object* prototype = FindPrototype(name);
  if (prototype) return prototype->Clone(parent ? parent : Scene::Root());
  // Remembers the names already logged, since a caller may ask for the same one again and again.
  static std::set<std::string, std::less<>> missed;
  if (missed.emplace(name).second) Log::Error("there is no template '{0}'", name);
  return nullptr;
}

// Looks for the text without reading it, so a template with broken XML counts as present.
bool HasTemplate(std::string_view name) {
  Source source;
  return FindSource(name, source);
}

std::vector<std::string> CheckTemplates() {
  std::vector<std::string> all;
  for (std::string_view entry : GamePack().Names("template/")) {
    // "template/Shop" has its slash at 8, so the name starts at 9.
    std::string_view name = entry.substr(entry.find('/') + 1);
    FindPrototype(name);
    for (const std::string& problem : All().read.find(name)->second.problems) all.push_back(problem);
  }
  return all;
}

// Replaces an earlier text of the same name and makes every prototype invalid, not just this one,
// because the others may contain copies of it.
void AddTemplate(std::string_view name, std::string_view xml, std::string_view file) {
  All().read.clear();  // others may use it
  All().texts[std::string(name)] = {std::string(file), std::string(xml)};
}
// Leaves the name checks in place.
void ForgetTemplates() {
  All().read.clear();
  All().texts.clear();
}
// A second check for the same kind replaces the first.
void CheckNames(std::string_view kind, NameCheck check) { All().checks[std::string(kind)] = check; }
