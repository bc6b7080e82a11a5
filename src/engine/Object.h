#pragma once
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Affine.h"
#include "engine/Fields.h"
#include "engine/Life.h"
#include "engine/Recycle.h"

// The tree of objects with their components. The tree owns both; nobody else deletes them. Keep what your own
// template holds as Bound<T>, whatever else you keep beyond the current function as Ref<T>.
//
//   Object* row = Instantiate("RewardItemView", list->object);
//   row->Get<RewardItemView>()->Show(reward);
//   row->Destroy();                              // takes effect at the end of the frame

class Object;
class Renderer;
struct ClassInfo;
struct PointerEvent;
enum class PointerCall { Down, Up, Click, BeginDrag, Drag, EndDrag };
constexpr int BitOf(PointerCall call) { return 1 << static_cast<int>(call); }

class Component {
 public:
  Life life;    // until it is destroyed or goes back to its pool
  Life active;  // from enabled to disabled
  Object* object = nullptr;

  Component() = default;
  virtual ~Component() = default;
  static void* operator new(std::size_t size) { return Recycle::Take(size); }
  static void operator delete(void* memory, std::size_t size) { Recycle::Return(memory, size); }

  // What a template's object holds is ready first: callbacks run from the leaves to the root.
  virtual void OnCreated() {}     // once, inside Instantiate, also when the object starts inactive
  virtual void OnEnabled() {}     // whenever it becomes active
  virtual void OnFirstFrame() {}  // once, before its first frame
  virtual void OnFrame() {}       // every frame while active
  virtual void OnLateFrame() {}   // every frame, after all OnFrame and all tasks
  virtual void OnDisabled() {}
  virtual void OnDestroyed() {}

  // Fingers and the mouse, see Pointer.h. An event goes to the nearest object upwards that has the callback.
  virtual void OnPointerDown(const PointerEvent&) {}
  virtual void OnPointerUp(const PointerEvent&) {}
  virtual void OnPointerClick(const PointerEvent&) {}
  virtual void OnBeginDrag(const PointerEvent&) {}
  virtual void OnDrag(const PointerEvent&) {}
  virtual void OnEndDrag(const PointerEvent&) {}
  // Whether a finger at this point, in the object's own space, touches it and nothing behind it.
  virtual bool Catches(glm::vec2) const { return false; }

  // The width (axis 0) or height (1) that what it shows would fill, for layouts; negative if it does not care. The
  // height is asked once the width is settled.
  virtual float ContentSize([[maybe_unused]] int axis) const { return -1; }

  // Its own switch, apart from the object's.
  void SetEnabled(bool on);
  bool IsEnabled() const { return _enabled; }
  bool IsRunning() const { return _running; }  // enabled, and the object active
  const ClassInfo& Class() const { return *_class; }

  FIELDS()

 private:
  friend class Object;
  friend class Scene;
  friend class TemplateReader;
  void Refresh();
  const ClassInfo* _class = nullptr;
  int _frameSlot = -1, _lateSlot = -1;  // places in the scene's lists of callbacks
  bool _enabled = true, _created = false, _running = false, _hadFirstFrame = false;
};

// ---- classes by name

// What a control hands to the operation that a template names for it.
struct ActionArg {
  bool on = false;
  float value = 0;
  std::string_view text = {};
  glm::vec2 point{0, 0};
};
struct Action {
  std::string_view name;
  bool (*accepts)(const Component*);
  void (*call)(Component*, const ActionArg&);
};

struct ClassInfo {
  std::string_view name;
  std::unique_ptr<Component> (*make)();
  const Type* type;
  std::vector<Action> actions;
  bool onFrame = false, onLateFrame = false, onFirstFrame = false;
  std::uint8_t pointerCalls = 0;   // BitOf each that it has
  bool draws = false;              // it is a Renderer
  std::vector<std::size_t> links;  // which of its fields are links

  const Action* FindAction(std::string_view name) const;
};

// Defined by EXPORT_CLASS in the class's own file.
template <class T>
const ClassInfo& ClassOf();

// The visible table of a folder lists its classes by alphabet: Class<class UIHelpPop>,
struct ClassEntry {
  std::string_view name;
  const ClassInfo& (*info)();
};
template <class T>
constexpr ClassEntry Class{detail::NameOf<T>(), &ClassOf<T>};

void RegisterClasses(std::span<const ClassEntry> classes);
const ClassInfo* FindClass(std::string_view name);

// An operation that a template binds: click="OnClickOk". Runs on the component it was found on.
class ActionLink {
 public:
  explicit operator bool() const { return _target != nullptr; }
  void operator()(const ActionArg& arg = {}) const {
    if (_target) _action->call(_target, arg);
  }
  void Set(Component* target, const Action* action) { _target = target, _action = action; }

 private:
  friend struct TypeOf<ActionLink>;
  Component* _target = nullptr;
  const Action* _action = nullptr;
};

class Object final {
 public:
  static constexpr std::size_t HOT = 64;  // bytes at its beginning, which are all that drawing reads of most

  // Where it lies; plain values that anybody may change at any time. `position` is that of the pivot, counted from
  // the anchor in the parent's rectangle. Things of the battle have no size, so there it counts from the parent.
  glm::vec2 position{0, 0};
  float rotation = 0;  // degrees, counter-clockwise
  glm::vec2 scale{1, 1};
  float pressed = 1;     // on top of the scale, while a finger holds it
  glm::vec2 size{0, 0};  // what the rectangle has beyond the span of its anchors
  float alpha = 1;       // of everything below as well
  float grey = 0;        // 1: without colours, with everything below

  // Drawing. An object with a sorting layer is drawn as one with all below it, at that layer and order; `order` of
  // one without it only sorts inside.
  std::int8_t sorting = -1;
  std::uint8_t layer = 0;  // what queries filter by, see LayerMask
  std::int16_t order = 0;
  bool isRow = false;  // ShowRows made it, out of the one that all such rows follow

 private:
  // Thousands are walked over in every frame: what that reads ends with the place of the children.
  bool _activeSelf = true, _active = false, _dying = false;
  Renderer* _renderer = nullptr;
  std::vector<Object*> _children;
  Object* _parent = nullptr;

 public:
  glm::vec2 anchorMin{.5f, .5f}, anchorMax{.5f, .5f}, pivot{.5f, .5f};
  Life life;

  explicit Object(std::string name = {});
  ~Object();
  Object(const Object&) = delete;
  static void* operator new(std::size_t size) { return Recycle::Take(size); }
  static void operator delete(void* memory, std::size_t size) { Recycle::Return(memory, size); }

  const std::string& Name() const { return _name; }
  void SetName(std::string name) { _name = std::move(name); }
  std::string Path() const;  // for messages, "Window/Content/btn_ok"

  // ---- the tree
  Object* Parent() const { return _parent; }
  const std::vector<Object*>& Children() const { return _children; }
  bool HasChildren() const { return _children.data() && !_children.empty(); }  // most never had any: that is read first
  void SetParent(Object* parent, bool keepWorldPlace = false);
  int SiblingIndex() const;
  void SetSiblingIndex(int index);                 // also beyond the ends
  Object* Find(std::string_view path) const;       // child/child, by exact names
  Object* FindBelow(std::string_view name) const;  // depth first, itself excepted
  bool IsBelow(const Object* ancestor) const;      // or the same

  void SetActive(bool on);
  bool IsActiveSelf() const { return _activeSelf; }
  bool IsActive() const { return _active; }  // and all above it

  Object* Clone(Object* parent = nullptr) const;  // with everything below; references inside stay inside
  void Destroy();                                 // at the end of the frame
  bool IsDestroyed() const { return _dying; }
  void EndLives();  // a pool took it back: nothing refers to it or its components any more

  // ---- components
  const std::vector<std::unique_ptr<Component>>& Components() const { return _components; }
  Renderer* FirstRenderer() const { return _renderer; }  // the others follow by Renderer::Next
  template <class T>
  T* Get() const {
    for (const auto& c : _components)
      if (T* found = dynamic_cast<T*>(c.get())) return found;
    return nullptr;
  }
  template <class T>
  T* GetBelow() const {  // on itself first, inactive ones included
    if (T* own = Get<T>()) return own;
    for (Object* child : _children)
      if (T* found = child->GetBelow<T>()) return found;
    return nullptr;
  }
  template <class T>
  T* GetAbove() const {  // on itself first
    for (const Object* o = this; o; o = o->_parent)
      if (T* found = o->Get<T>()) return found;
    return nullptr;
  }
  template <class T>
  void CollectBelow(std::vector<T*>& out) const {
    for (const auto& c : _components)
      if (T* found = dynamic_cast<T*>(c.get())) out.push_back(found);
    for (Object* child : _children) child->CollectBelow(out);
  }
  template <class T>
  T* Add() {
    return static_cast<T*>(Add(ClassOf<T>()));
  }
  Component* Add(const ClassInfo& info);
  void Remove(Component* component);          // at the end of the frame
  void PutFirst(const Component* component);  // its callbacks run before those of its object's others

  // ---- places in the world, read fresh at every call
  glm::vec2 Size() const;
  Affine Local() const;
  Affine World() const { return Whole().world; }
  struct Place {
    Affine world;
    glm::vec2 size{0, 0};
  };
  Place Whole() const;
  Place Whole(const Place& parent) const;  // if its parent lies there: for who asks many of one parent
  glm::vec2 WorldPosition() const { return World().at; }
  void SetWorldPosition(glm::vec2 at);
  glm::vec2 ToWorld(glm::vec2 local) const { return World() * local; }
  glm::vec2 ToLocal(glm::vec2 world) const { return World().Back(world); }
  glm::vec2 Middle() const { return ToWorld((glm::vec2{.5f, .5f} - pivot) * Size()); }  // of its rectangle
  bool Covers(glm::vec2 local) const;                                                   // in its rectangle
  bool Contains(glm::vec2 world) const { return Covers(ToLocal(world)); }

 private:
  friend class Scene;
  friend class Component;
  friend class TemplateReader;
  std::unique_ptr<Object> Copy() const;  // not yet alive
  Object* CopyTree() const;
  void LinkCopies(const Object* root) const;
  void ForgetCopies() const;
  void Awake();  // OnCreated for all that had none yet
  void RefreshActive(bool parentActive);
  void Unlink();
  void ChainRenderers();
  glm::vec2 Anchor(glm::vec2 parentSize, glm::vec2 parentPivot) const;

  std::vector<std::unique_ptr<Component>> _components;
  std::string _name;
  mutable Object* _copy = nullptr;  // while it is being cloned
};

// Layers for queries, by the names templates use; a project has up to 32.
std::uint8_t LayerOf(std::string_view name);
template <class... Names>
std::uint32_t LayerMask(Names... names) {
  return ((1u << LayerOf(names)) | ...);
}
// Sorting layers from back to front. An unknown name is "Default".
std::int8_t SortingOf(std::string_view name);
void NameSortingLayers(std::vector<std::string> names);

// The living tree and its callbacks.
class Scene {
 public:
  static Object* Root();
  static Object* Make(std::string name, Object* parent = nullptr);  // an empty object
  // "Window/child/child": the first object of that name anywhere, then along the path. For tutorial, scripts, tests.
  static Object* Find(std::string_view address);

  static void StepFrame();
  static void StepLateFrame();
  static void EndFrame();  // what was destroyed goes
  static void Clear();     // everything goes, at once; for tests and the end of the program

 private:
  friend class Object;
  friend class Component;
  struct State;
  static State& Get();
};

// ---- FIELDS and templates know these
template <>
struct TypeOf<ActionLink> {
  static bool Set(void* field, Object* object);
  static Object* Get(const void* field);
  static constexpr Type type{.kind = Type::Link,
                             .copy = detail::Copy<ActionLink>,
                             .link = Set,
                             .linked = Get,
                             .linkClass = "Action",
                             .optional = true};
};

namespace detail {
template <class C, class R, class... A>
void CallAction(Component* target, R (C::*operation)(A...), const ActionArg& arg) {
  C* self = static_cast<C*>(target);
  if constexpr (sizeof...(A) == 0)
    (self->*operation)();
  else {
    using First = std::decay_t<std::tuple_element_t<0, std::tuple<A...>>>;
    if constexpr (std::is_same_v<First, bool>)
      (self->*operation)(arg.on);
    else if constexpr (std::is_same_v<First, float>)
      (self->*operation)(arg.value);
    else if constexpr (std::is_same_v<First, glm::vec2>)
      (self->*operation)(arg.point);
    else
      (self->*operation)(First(arg.text));
  }
}
template <class M>
struct ClassOfMember;
template <class C, class M>
struct ClassOfMember<M C::*> {
  using Type = C;
};
template <auto Operation>
Action MakeAction(std::string_view name) {
  using C = typename ClassOfMember<decltype(Operation)>::Type;
  return {name.substr(name.rfind(':') + 1), [](const Component* c) { return dynamic_cast<const C*>(c) != nullptr; },
          [](Component* c, const ActionArg& arg) { CallAction(c, Operation, arg); }};
}
template <auto... Operations>
std::vector<Action> MakeActions(std::string_view names) {
  auto split = SplitNames(names);
  std::size_t i = 0;
  return {MakeAction<Operations>(split[i++])...};
}
template <class T>
void CollectActions(std::vector<Action>& all) {
  if constexpr (requires { T::Actions(); })
    for (const Action& a : T::Actions()) all.push_back(a);
  if constexpr (requires { typename T::FieldsBase; }) CollectActions<typename T::FieldsBase>(all);
}
void FinishClass(ClassInfo& info);

template <class A, class B>
constexpr bool Differ(A, B) {
  return !std::is_same_v<A, B>;
}

template <class T>
ClassInfo MakeClass(std::string_view name) {
  ClassInfo info{.name = name,
                 .make = []() -> std::unique_ptr<Component> { return std::make_unique<T>(); },
                 .type = &TypeOf<T>::type,
                 .actions = {},
                 .links = {}};
  CollectActions<T>(info.actions);
  info.onFrame = Differ(&T::OnFrame, &Component::OnFrame);
  info.onLateFrame = Differ(&T::OnLateFrame, &Component::OnLateFrame);
  info.onFirstFrame = Differ(&T::OnFirstFrame, &Component::OnFirstFrame);
  info.pointerCalls = Differ(&T::OnPointerDown, &Component::OnPointerDown) |
                      Differ(&T::OnPointerUp, &Component::OnPointerUp) << 1 |
                      Differ(&T::OnPointerClick, &Component::OnPointerClick) << 2 |
                      Differ(&T::OnBeginDrag, &Component::OnBeginDrag) << 3 |
                      Differ(&T::OnDrag, &Component::OnDrag) << 4 | Differ(&T::OnEndDrag, &Component::OnEndDrag) << 5;
  info.draws = std::is_base_of_v<Renderer, T>;
  FinishClass(info);
  return info;
}
}  // namespace detail

// The operations a template may name. Those of the base come along if the class has FIELDS_OF(Base, ...).
#define ACTIONS(...)                                                        \
  static const std::vector<Action>& Actions() {                             \
    static const auto all = detail::MakeActions<__VA_ARGS__>(#__VA_ARGS__); \
    return all;                                                             \
  }
// Ends the file of a class that templates or the table of its folder name.
#define EXPORT_CLASS(T)                                     \
  template <>                                               \
  const ClassInfo& ClassOf<T>() {                           \
    static const ClassInfo info = detail::MakeClass<T>(#T); \
    return info;                                            \
  }
