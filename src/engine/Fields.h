#pragma once
#include <algorithm>
#include <array>
#include <cstdint>
#include <deque>
#include <glm/vec2.hpp>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/Colour.h"
#include "engine/OrderedMap.h"
#include "engine/Rect.h"

// One FIELDS(...) line per type lists its members. Tables, packing, JSON, saves, templates, cloning and the debug
// panel walk that list with ordinary code:
//
//   struct RewardShow { int ID = 0; int Num = 0; FIELDS(ID, Num) };
//   class UIMessageBox : public WindowBase { ... FIELDS_OF(WindowBase, textTitle, btnOk) };

class Component;
class Object;
struct Type;

// One member of one record: what it is and where it lies.
struct FieldRef {
  const Type* type;
  void* value;
  template <class T>
  T& As() const {
    return *static_cast<T*>(value);
  }
};

struct EnumMember {
  std::string_view name;
  int value;
};

struct Type {
  enum Kind : std::uint8_t {
    Bool,
    Int,
    Int64,
    Float,
    Double,
    Text,
    Enum,
    Vec2,
    Colour,
    List,
    Map,
    Record,
    Nullable,
    Link
  };
  Kind kind;
  void (*copy)(void* to, const void* from) = nullptr;     // absent for lists, maps and records: CopyField walks them
  bool (*equal)(const void* a, const void* b) = nullptr;  // absent for records that cannot be compared

  // List, Map, Nullable (none or one item). A map's item is its value; Key answers the key beside it.
  std::size_t (*count)(const void*) = nullptr;
  void (*resize)(void*, std::size_t) = nullptr;  // maps: to 0 only
  FieldRef (*item)(void*, std::size_t) = nullptr;
  FieldRef (*key)(void*, std::size_t) = nullptr;         // maps: to be read, never changed
  FieldRef (*insert)(void*, const void* key) = nullptr;  // maps: the value of that key, made if absent
  const Type* keyType = nullptr;
  const Type* itemType = nullptr;

  const std::vector<std::string_view>& (*names)() = nullptr;  // Record: its members, in order
  void (*fields)(void*, std::vector<FieldRef>&) = nullptr;
  const std::vector<EnumMember>& (*members)() = nullptr;  // Enum

  bool (*link)(void*, Object*) = nullptr;  // Link: false if that object has no such component
  Object* (*linked)(const void*) = nullptr;
  std::string_view linkClass = {};
  bool optional = false;  // Maybe<T>

  std::string_view refers =
      {};  // what the value must name: a record class such as "PropCfg", "Text", "Picture", "Template", "Sound"
  std::string_view folder = {};      // where it lies: "icon/" before the name of a picture
  std::string_view separators = {};  // Text that holds a list: what parts its groups, entries and parts, blank for none
};

// A component of the same template, or with Bound<Object> the object itself, filled in when the template is
// instantiated.
template <class T>
struct Bound {
  T* target = nullptr;
  explicit operator bool() const { return target != nullptr; }
  T* operator->() const { return target; }
  T& operator*() const { return *target; }
  operator T*() const { return target; }
};
// The same, for what a template may leave out.
template <class T>
struct Maybe : Bound<T> {};

// An int that must be a key of the table whose record is T, and a list of them.
template <class T>
struct Id {
  int value = 0;
  constexpr Id(int v = 0) : value(v) {}
  template <class E>
    requires std::is_enum_v<E>
  constexpr Id(E row) : value(static_cast<int>(row)) {}
  constexpr operator int() const { return value; }
};
template <class T>
struct Ids : std::vector<int> {
  using std::vector<int>::vector;
};

namespace detail {
template <std::size_t N>
struct Literal {
  char text[N];
  consteval Literal(const char (&from)[N]) { std::copy_n(from, N, text); }
  constexpr operator std::string_view() const { return {text, N - 1}; }
};
}  // namespace detail

// A text that must name something that exists, in one folder if given. It is a plain string otherwise.
template <detail::Literal What, detail::Literal Folder = "">
struct Named : std::string {
  using std::string::string;
  Named(std::string text) : std::string(std::move(text)) {}
};
using TextKey = Named<"Text">;           // a sentence in nine languages
using Picture = Named<"Picture">;        // a picture of the atlas
using TemplateName = Named<"Template">;  // a template
using SoundName = Named<"Sound">;        // a clip

namespace detail {
std::size_t ComponentCount(Object* object);  // 0 for none
Component* ComponentAt(Object* object, std::size_t index);
Object* ObjectOf(Component* component);

std::vector<std::string_view> SplitNames(std::string_view names);
std::vector<EnumMember> ParseMembers(std::string_view pretty, int first);

template <class T>
constexpr std::string_view NameOf() {  // without namespaces
  std::string_view s = __PRETTY_FUNCTION__;
  s.remove_prefix(s.find("T = ") + 4);
  s = s.substr(0, s.find_first_of(";]"));
  return s.substr(s.rfind(':') + 1);
}

struct Anything {
  template <class T>
  operator T() const;
};
template <class T, std::size_t... I>
constexpr bool TakesMembers(std::index_sequence<I...>) {
  return requires { T{(void(I), Anything{})...}; };
}
template <class T>
void Copy(void* to, const void* from) {
  *static_cast<T*>(to) = *static_cast<const T*>(from);
}
template <class T>
bool Equal(const void* a, const void* b) {
  return *static_cast<const T*>(a) == *static_cast<const T*>(b);
}
// All members of an enum come out of one function name: no template for each value.
template <class E, E... V>
constexpr std::string_view PrettyValues() {
  return __PRETTY_FUNCTION__;
}
}  // namespace detail

// The values an enum may have, for its names. Specialise it where they lie elsewhere.
template <class E>
struct EnumRange {
  static constexpr int First = 0, Count = 128;
};
template <class E>
const std::vector<EnumMember>& EnumMembers() {
  static const auto all = detail::ParseMembers(
      []<int... I>(std::integer_sequence<int, I...>) {
        return detail::PrettyValues<E, static_cast<E>(EnumRange<E>::First + I)...>();
      }(std::make_integer_sequence<int, EnumRange<E>::Count>{}),
      EnumRange<E>::First);
  return all;
}
template <class E>
std::string_view EnumName(E value) {
  for (const EnumMember& m : EnumMembers<E>())
    if (m.value == static_cast<int>(value)) return m.name;
  return {};
}
bool FindEnumMember(const std::vector<EnumMember>& members, std::string_view name, int& value);
template <class E>
bool EnumFromName(std::string_view name, E& value) {
  int number = 0;
  if (!FindEnumMember(EnumMembers<E>(), name, number)) return false;
  value = static_cast<E>(number);
  return true;
}

// ---- what every field type is: Type, from the C++ type
template <class T>
struct TypeOf {
  static void Fields(void* record, std::vector<FieldRef>& out) {
    auto refs = static_cast<T*>(record)->FieldRefs();
    if constexpr (std::is_aggregate_v<T>)
      static_assert(!detail::TakesMembers<T>(std::make_index_sequence<std::tuple_size_v<decltype(refs)> + 1>{}),
                    "a member is missing in FIELDS(...)");
    out.insert(out.end(), refs.begin(), refs.end());
  }
  static constexpr Type type{.kind = Type::Record, .names = T::FieldNames, .fields = Fields};
};
template <class E>
  requires std::is_enum_v<E>
struct TypeOf<E> {
  static_assert(sizeof(E) == sizeof(int), "enums of records are plain ints");
  static constexpr Type type{
      .kind = Type::Enum, .copy = detail::Copy<E>, .equal = detail::Equal<E>, .members = EnumMembers<E>};
};

namespace detail {
template <class T, Type::Kind K>
struct Plain {
  static constexpr Type type{.kind = K, .copy = Copy<T>, .equal = Equal<T>};
};
}  // namespace detail
template <>
struct TypeOf<bool> : detail::Plain<bool, Type::Bool> {};
template <>
struct TypeOf<int> : detail::Plain<int, Type::Int> {};
template <>
struct TypeOf<std::int64_t> : detail::Plain<std::int64_t, Type::Int64> {};
template <>
struct TypeOf<float> : detail::Plain<float, Type::Float> {};
template <>
struct TypeOf<double> : detail::Plain<double, Type::Double> {};
template <>
struct TypeOf<std::string> : detail::Plain<std::string, Type::Text> {};
template <>
struct TypeOf<glm::vec2> : detail::Plain<glm::vec2, Type::Vec2> {};
template <>
struct TypeOf<Colour> : detail::Plain<Colour, Type::Colour> {};
template <>
struct TypeOf<Rect> {
  static const std::vector<std::string_view>& Names() {
    static const std::vector<std::string_view> names{"min", "max"};
    return names;
  }
  static void Fields(void* record, std::vector<FieldRef>& out) {
    Rect& rect = *static_cast<Rect*>(record);
    out.push_back({&TypeOf<glm::vec2>::type, &rect.min});
    out.push_back({&TypeOf<glm::vec2>::type, &rect.max});
  }
  static constexpr Type type{.kind = Type::Record, .names = Names, .fields = Fields};
};
template <detail::Literal What, detail::Literal Folder>
struct TypeOf<Named<What, Folder>> {
  static constexpr Type Make() {
    Type t = TypeOf<std::string>::type;
    t.refers = What;
    t.folder = Folder;
    return t;
  }
  static constexpr Type type = Make();
};

template <class T>
struct TypeOf<Id<T>> {
  static constexpr Type type{
      .kind = Type::Int, .copy = detail::Copy<int>, .equal = detail::Equal<int>, .refers = detail::NameOf<T>()};
};
namespace detail {
template <class List>
struct ListType {
  using Item = typename List::value_type;
  static constexpr Type type{.kind = Type::List,
                             .count = [](const void* list) { return static_cast<const List*>(list)->size(); },
                             .resize = [](void* list, std::size_t n) { static_cast<List*>(list)->resize(n); },
                             .item =
                                 [](void* list, std::size_t i) {
                                   return FieldRef{&TypeOf<Item>::type, &(*static_cast<List*>(list))[i]};
                                 },
                             .itemType = &TypeOf<Item>::type};
};
}  // namespace detail
template <class T>
struct TypeOf<std::vector<T>> : detail::ListType<std::vector<T>> {};
template <>  // std::vector<bool> has no bools to point at
struct TypeOf<std::deque<bool>> : detail::ListType<std::deque<bool>> {};
template <class T>
struct TypeOf<Ids<T>> {
  static constexpr Type Make() {
    Type t = TypeOf<std::vector<int>>::type;
    t.refers = detail::NameOf<T>();
    return t;
  }
  static constexpr Type type = Make();
};
template <class K, class V>
struct TypeOf<OrderedMap<K, V>> {
  using Map = OrderedMap<K, V>;
  static constexpr Type type{
      .kind = Type::Map,
      .count = [](const void* map) { return static_cast<const Map*>(map)->size(); },
      .resize = [](void* map, std::size_t) { static_cast<Map*>(map)->clear(); },
      .item =
          [](void* map, std::size_t i) {
            return FieldRef{&TypeOf<V>::type,
                            &(static_cast<Map*>(map)->begin() + static_cast<std::ptrdiff_t>(i))->second};
          },
      .key =
          [](void* map, std::size_t i) {
            return FieldRef{&TypeOf<K>::type,
                            &(static_cast<Map*>(map)->begin() + static_cast<std::ptrdiff_t>(i))->first};
          },
      .insert =
          [](void* map, const void* key) {
            return FieldRef{&TypeOf<V>::type, &(*static_cast<Map*>(map))[*static_cast<const K*>(key)]};
          },
      .keyType = &TypeOf<K>::type,
      .itemType = &TypeOf<V>::type};
};
namespace detail {
template <class Box, class T>
struct NullableType {
  static constexpr Type type{
      .kind = Type::Nullable,
      .copy = Copy<Box>,
      .count = [](const void* box) -> std::size_t { return *static_cast<const Box*>(box) ? 1 : 0; },
      .resize =
          [](void* box, std::size_t n) {
            Box& held = *static_cast<Box*>(box);
            if (!n)
              held = {};
            else if constexpr (std::is_same_v<Box, std::shared_ptr<T>>)
              held = std::make_shared<T>();
            else
              held.emplace();
          },
      .item =
          [](void* box, std::size_t) {
            return FieldRef{&TypeOf<T>::type, &**static_cast<Box*>(box)};
          },
      .itemType = &TypeOf<T>::type};
};
}  // namespace detail
template <class T>
struct TypeOf<std::optional<T>> : detail::NullableType<std::optional<T>, T> {};
template <class T>
struct TypeOf<std::shared_ptr<T>> : detail::NullableType<std::shared_ptr<T>, T> {};
template <class T>
struct TypeOf<Bound<T>> {
  static bool Set(void* field, Object* object) {
    T*& target = static_cast<Bound<T>*>(field)->target;
    target = nullptr;
    if constexpr (std::is_same_v<T, Object>)
      target = object;
    else
      for (std::size_t i = 0; !target && i < detail::ComponentCount(object); ++i)
        target = dynamic_cast<T*>(detail::ComponentAt(object, i));
    return !object || target;
  }
  static Object* Get(const void* field) {
    T* target = static_cast<const Bound<T>*>(field)->target;
    if constexpr (std::is_same_v<T, Object>)
      return target;
    else
      return target ? detail::ObjectOf(target) : nullptr;
  }
  static constexpr Type type{
      .kind = Type::Link, .copy = detail::Copy<Bound<T>>, .link = Set, .linked = Get, .linkClass = detail::NameOf<T>()};
};
template <class T>
struct TypeOf<Maybe<T>> {
  static constexpr Type Make() {
    Type t = TypeOf<Bound<T>>::type;
    t.optional = true;
    return t;
  }
  static constexpr Type type = Make();
};

namespace detail {
template <class... F>
std::array<FieldRef, sizeof...(F)> MakeRefs(F&... field) {
  return {FieldRef{&TypeOf<F>::type, &field}...};
}
template <std::size_t A, std::size_t B>
std::array<FieldRef, A + B> Join(std::array<FieldRef, A> a, std::array<FieldRef, B> b) {
  std::array<FieldRef, A + B> all;
  std::copy(b.begin(), b.end(), std::copy(a.begin(), a.end(), all.begin()));
  return all;
}
}  // namespace detail

// FieldRefs is a template so that only who walks the fields compiles what they are, not everybody who sees the type.
#define FIELDS(...)                                             \
  static const std::vector<std::string_view>& FieldNames() {    \
    static const auto names = detail::SplitNames(#__VA_ARGS__); \
    return names;                                               \
  }                                                             \
  template <int = 0>                                            \
  auto FieldRefs() {                                            \
    return detail::MakeRefs(__VA_ARGS__);                       \
  }
#define FIELDS_OF(Base, ...)                                                  \
  static const std::vector<std::string_view>& FieldNames() {                  \
    static const auto names = [] {                                            \
      auto all = Base::FieldNames();                                          \
      for (auto name : detail::SplitNames(#__VA_ARGS__)) all.push_back(name); \
      return all;                                                             \
    }();                                                                      \
    return names;                                                             \
  }                                                                           \
  template <int = 0>                                                          \
  auto FieldRefs() {                                                          \
    return detail::Join(Base::FieldRefs(), detail::MakeRefs(__VA_ARGS__));    \
  }                                                                           \
  using FieldsBase = Base;

// ---- text form of plain values, for templates, tables and play scripts
// Numbers by one fixed culture; vectors "1 2"; colours "#RRGGBB", "#RRGGBBAA" or a name; enums by name or number;
// lists separated by a blank, lists of texts by '|'. False if the text does not fit; the value is then unchanged
// or partly filled.
bool FromText(const FieldRef& field, std::string_view text);
std::string ToText(const FieldRef& field);

void CopyField(const FieldRef& to, const FieldRef& from);  // between fields of one type

// Members of a record by name; nullptr type if there is none.
FieldRef FindField(const Type& record, void* value, std::string_view name);

bool ParseInt(std::string_view text, int& value);
bool ParseInt64(std::string_view text, std::int64_t& value);
bool ParseFloat(std::string_view text, float& value);
bool ParseDouble(std::string_view text, double& value);
