#pragma once
// The room config/: the records of all tables, and the constants.

#include <span>

#include "config/Enums.h"
#include "engine/Fields.h"

// The tables of the game and how to reach their records:
//
//   if (const TalentCfg* row = TalentConfig::Get(id)) Apply(*row);
//   for (const TalentCfg& row : TalentConfig::GetList()) ...
//
// They are read once at the start and never change; everybody shares the same records. A record's members are stored
// one after the other in the order of its FIELDS, the key first. So a new one would spoil all assets that there are,
// unless it stands at the end and counts as LATER: such fields lie behind the last record, and need not be there.

// What every table does. ConfigTable adds the type of its records.
class TableBase {
 public:
  // Reads the asset out of the game's pack, unless the table is loaded.
  void Load();
  bool IsLoad() const { return _isLoad; }
  // A damaged asset is logged and leaves the table empty and not loaded.
  void Read(std::span<const std::byte> data);
  void Clear();

  const std::string& Name() const { return _name; }    // "Talent"
  const std::string& Asset() const { return _asset; }  // "cfg_talent"

  // ---- for tools that write tables
  const FieldRef& Rows() const { return _rows; }  // the list of records
  std::vector<int> Index();                       // after they changed; answers those whose key an earlier one has
  std::string KeyText(int row) const;
  const std::byte* Record(int row) const { return _first + static_cast<std::size_t>(row) * _size; }
  int RowOf(const void* record) const;
  std::vector<std::byte> Bytes() const;  // the asset

 protected:
  // Rows is the list of records, each of so many bytes in memory; the last fields of each may have come later.
  void Describe(std::string_view record, FieldRef rows, std::size_t size, std::size_t later);
  int Find(int key) const;  // the first row with that key, or -1
  int Find(std::string_view key) const;

 private:
  struct Column {
    const Type* type;
    std::size_t offset;
  };
  template <class K>
  std::size_t Slot(K key) const;  // where the row with that key is, or would be
  std::span<const Column> FirstColumns() const { return std::span(_columns).first(_columns.size() - _later); }
  std::span<const Column> LaterColumns() const { return std::span(_columns).last(_later); }

  std::string _name, _asset;
  FieldRef _rows{};
  std::size_t _size = 0;  // of a record in memory
  std::vector<Column> _columns;
  std::size_t _later = 0;     // how many of the last ones lie behind all records
  std::size_t _smallest = 0;  // bytes that a record takes in the asset at least
  bool _isLoad = false;

  const std::byte* _first = nullptr;  // the records when they were indexed
  std::vector<int> _slots{-1};        // rows by the hash of their key, -1 for none
};

namespace detail {
template <class T>
constexpr std::size_t LaterFields() {
  if constexpr (requires { T::LATER; })
    return T::LATER;
  else
    return 0;
}
}  // namespace detail

template <class T, auto Key = &T::ID>
class ConfigTable final : public TableBase {
  using KeyField = std::remove_cvref_t<decltype(std::declval<T&>().*Key)>;

 public:
  using KeyType = std::conditional_t<std::is_same_v<KeyField, std::string>, std::string_view,
                                     std::conditional_t<std::is_enum_v<KeyField>, KeyField, int>>;

  ConfigTable() {
    Describe(detail::NameOf<T>(), {&TypeOf<std::vector<T>>::type, &_listConfigs}, sizeof(T), detail::LaterFields<T>());
  }
  static ConfigTable& Instance();  // made in tables.cpp: nobody else compiles what records consist of

  // The first record with that key, or nothing.
  static const T* Get(KeyType key) { return Instance().Row(key); }
  // All records in the order of the file, repeated keys included.
  static const std::vector<T>& GetList() { return Instance()._listConfigs; }
  // These records in place of the loaded ones, for tests.
  static void SetList(std::vector<T> rows) {
    Instance()._listConfigs = std::move(rows);
    Instance().Index();
  }

  const T* Row(KeyType key) const {
    int row;
    if constexpr (std::is_enum_v<KeyType>)
      row = Find(static_cast<int>(key));
    else
      row = Find(key);
    return row < 0 ? nullptr : &_listConfigs[static_cast<std::size_t>(row)];
  }

 private:
  std::vector<T> _listConfigs;
};

// ---- what a text of a record must name
using IconName = Named<"Picture", "icon/">;
using LayoutName = Named<"Layout">;
using BuffClass = Named<"Buff">;
using SkillClass = Named<"Skill">;

struct IntPair {
  int first = 0, second = 0;
  bool operator==(const IntPair&) const = default;
  FIELDS(first, second)
};

std::vector<std::string> SplitText(std::string_view text, char separator);
std::vector<int> ReadNumbers(std::string_view text);
namespace detail {
std::vector<IntPair> ReadPairs(std::string_view text, char entries, char parts);
}

// A list that is stored as one text, such as "2101|8;2102|2". Separators parts its groups, its entries and the parts
// of an entry, blank for a level it lacks. Rows write it like every list, `2101:8 2102:2`, with `/` between groups.
template <detail::Literal Separators, class T = void>
struct ListText : std::string {
  using std::string::string;
  ListText(std::string text) : std::string(std::move(text)) {}

  std::vector<ListText> Groups() const {
    std::vector<ListText> groups;
    for (std::string& group : SplitText(*this, Separators.text[0])) groups.emplace_back(std::move(group));
    return groups;
  }
  // The entries of two numbers: an id and a count. Any other is left out, or where entries and parts are separated
  // alike, the whole list.
  std::vector<IntPair> Pairs() const { return detail::ReadPairs(*this, Separators.text[1], Separators.text[2]); }
  // All numbers, one after the other.
  std::vector<int> Numbers() const { return ReadNumbers(*this); }
};
template <detail::Literal Separators, class T>
struct TypeOf<ListText<Separators, T>> {
  static constexpr Type Make() {
    Type t = TypeOf<std::string>::type;
    t.separators = Separators;
    if constexpr (!std::is_void_v<T>) t.refers = detail::NameOf<T>();
    return t;
  }
  static constexpr Type type = Make();
};
