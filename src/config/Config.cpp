#include "config/Config.h"

#include <bit>
#include <cstring>

#include "engine/Log.h"
#include "engine/Pack.h"

// Assets are little-endian without any padding: the number of records, then their fields one after the other.
static_assert(std::endian::native == std::endian::little);

namespace {
class Reader {
 public:
  explicit Reader(std::span<const std::byte> data) : _rest(data) {}
  bool HasFailed() const { return _failed; }
  std::size_t Left() const { return _rest.size(); }

  template <class T>
  T Number() {
    T value{};
    if (const std::byte* from = Take(sizeof(T))) std::memcpy(&value, from, sizeof(T));
    return value;
  }

  // How many items of at least so many bytes follow.
  std::size_t Count(std::size_t smallest) {
    const auto count = Number<std::int32_t>();
    if (count < 0 || static_cast<std::size_t>(count) > Left() / smallest) return Fail();
    return static_cast<std::size_t>(count);
  }

  void Text(std::string& text) {
    std::size_t length = 0;
    for (int shift = 0;; shift += 7) {
      const auto group = Number<std::uint8_t>();
      length |= static_cast<std::size_t>(group & 0x7F) << shift;
      if (!(group & 0x80)) break;
      if (shift == 28) return void(Fail());
    }
    const std::byte* from = Take(length);
    if (!from) return;
    text.assign(reinterpret_cast<const char*>(from), length);
  }

  void Field(const FieldRef& field) {
    switch (field.type->kind) {
      case Type::Int:
      case Type::Enum: field.As<int>() = Number<std::int32_t>(); break;
      case Type::Bool: field.As<bool>() = Number<std::uint8_t>() != 0; break;
      case Type::Double: field.As<double>() = Number<double>(); break;
      case Type::Text: Text(field.As<std::string>()); break;
      case Type::List:
        if (field.type->itemType->kind == Type::List)
          Grid(field.As<std::vector<std::vector<int>>>());
        else
          List(field);
        break;
      default: assert(!"tables do not hold such fields");
    }
  }

 private:
  const std::byte* Take(std::size_t size) {
    if (size > _rest.size()) Fail();
    if (_failed) return nullptr;
    const std::byte* from = _rest.data();
    _rest = _rest.subspan(size);
    return from;
  }
  std::size_t Fail() {
    _failed = true;
    _rest = {};
    return 0;
  }

  void List(const FieldRef& field) {
    const bool holdsTexts = field.type->itemType->kind == Type::Text;
    const std::size_t count = Count(holdsTexts ? 1 : sizeof(int));
    field.type->resize(field.value, count);
    for (std::size_t i = 0; i < count && !_failed; ++i) Field(field.type->item(field.value, i));
  }

  void Grid(std::vector<std::vector<int>>& grid) {
    const auto rows = Number<std::int32_t>(), columns = Number<std::int32_t>();
    const bool fits = rows >= 0 && columns >= 0 && (!rows || columns) &&
                      static_cast<std::uint64_t>(rows) * static_cast<std::uint64_t>(columns) <= Left() / sizeof(int);
    if (!fits) return void(Fail());
    grid.assign(static_cast<std::size_t>(rows), {});
    for (auto& row : grid) {
      row.resize(static_cast<std::size_t>(columns));
      for (int& cell : row) cell = Number<std::int32_t>();
    }
  }

  std::span<const std::byte> _rest;
  bool _failed = false;
};

class Writer {
 public:
  std::vector<std::byte> bytes;

  template <class T>
  void Number(T value) {
    Append(&value, sizeof(T));
  }
  void Text(const std::string& text) {
    std::size_t length = text.size();
    for (; length > 0x7F; length >>= 7) Number(static_cast<std::uint8_t>(length | 0x80));
    Number(static_cast<std::uint8_t>(length));
    Append(text.data(), text.size());
  }
  void Field(const FieldRef& field) {
    switch (field.type->kind) {
      case Type::Int:
      case Type::Enum: Number<std::int32_t>(field.As<int>()); break;
      case Type::Bool: Number<std::uint8_t>(field.As<bool>()); break;
      case Type::Double: Number(field.As<double>()); break;
      case Type::Text: Text(field.As<std::string>()); break;
      case Type::List: {
        const std::size_t count = field.type->count(field.value);
        Number(static_cast<std::int32_t>(count));
        if (field.type->itemType->kind == Type::List) {
          const auto& grid = field.As<std::vector<std::vector<int>>>();
          Number(static_cast<std::int32_t>(grid.empty() ? 0 : grid[0].size()));
          for (const auto& row : grid) Append(row.data(), row.size() * sizeof(int));
        } else {
          for (std::size_t i = 0; i < count; ++i) Field(field.type->item(field.value, i));
        }
        break;
      }
      default: assert(!"tables do not hold such fields");
    }
  }

 private:
  void Append(const void* from, std::size_t size) {
    auto* start = static_cast<const std::byte*>(from);
    bytes.insert(bytes.end(), start, start + size);
  }
};

// The fewest bytes that a field takes.
std::size_t SmallestSize(const Type& type) {
  switch (type.kind) {
    case Type::Bool:
    case Type::Text: return 1;
    case Type::Double: return 8;
    case Type::List: return type.itemType->kind == Type::List ? 8 : 4;
    default: return 4;
  }
}

std::size_t Hash(int key) { return static_cast<std::uint32_t>(key) * 0x9E3779B97F4A7C15u >> 32; }
std::size_t Hash(std::string_view key) { return std::hash<std::string_view>()(key); }

// The key is the first field.
template <class K>
K KeyOf(const std::byte* record) {
  using Field = std::conditional_t<std::is_same_v<K, int>, int, std::string>;
  return *reinterpret_cast<const Field*>(record);
}
}  // namespace

template <class K>
std::size_t TableBase::Slot(K key) const {
  const std::size_t last = _slots.size() - 1;
  std::size_t slot = Hash(key) & last;
  while (_slots[slot] >= 0 && KeyOf<K>(Record(_slots[slot])) != key) slot = (slot + 1) & last;
  return slot;
}
int TableBase::Find(int key) const { return _slots[Slot(key)]; }
int TableBase::Find(std::string_view key) const { return _slots[Slot(key)]; }

std::vector<int> TableBase::Index() {
  const int count = static_cast<int>(_rows.type->count(_rows.value));
  _first = count ? static_cast<std::byte*>(_rows.type->item(_rows.value, 0).value) : nullptr;
  _slots.assign(std::bit_ceil(static_cast<std::size_t>(count) * 2 + 1), -1);
  const bool isText = _columns[0].type->kind == Type::Text;
  std::vector<int> repeated;
  for (int row = 0; row < count; ++row) {
    int& slot = _slots[isText ? Slot(KeyOf<std::string_view>(Record(row))) : Slot(KeyOf<int>(Record(row)))];
    if (slot < 0)
      slot = row;
    else
      repeated.push_back(row);
  }
  return repeated;
}

std::string TableBase::KeyText(int row) const {
  if (_columns[0].type->kind == Type::Text) return std::string(KeyOf<std::string_view>(Record(row)));
  return fmt::to_string(KeyOf<int>(Record(row)));
}

void TableBase::Describe(std::string_view record, FieldRef rows, std::size_t size, std::size_t later) {
  _name = record.substr(0, record.size() - std::string_view("Cfg").size());
  _asset = "cfg_" + _name;
  for (char& c : _asset) c = static_cast<char>(std::tolower(c));
  _rows = rows;
  _size = size;
  _later = later;
  _rows.type->resize(_rows.value, 1);
  const FieldRef example = _rows.type->item(_rows.value, 0);
  std::vector<FieldRef> fields;
  example.type->fields(example.value, fields);
  for (const FieldRef& field : fields) {
    const auto offset = static_cast<std::byte*>(field.value) - static_cast<std::byte*>(example.value);
    _columns.push_back({field.type, static_cast<std::size_t>(offset)});
  }
  for (const Column& column : FirstColumns()) _smallest += SmallestSize(*column.type);
  assert(_columns[0].offset == 0);  // the key
  _rows.type->resize(_rows.value, 0);
}

void TableBase::Load() {
  if (_isLoad) return;
  const auto data = GamePack().Find("table/" + _asset);
  if (data.empty())
    Log::Warn("load config failed: {0}", _asset);
  else
    Read(data);
}

void TableBase::Clear() {
  _rows.type->resize(_rows.value, 0);
  Index();
  _isLoad = false;
}

void TableBase::Read(std::span<const std::byte> data) {
  Reader reader(data);
  const auto count = static_cast<std::size_t>(std::max(reader.Number<std::int32_t>(), 0));
  bool isSound = !reader.HasFailed() && count <= reader.Left() / _smallest;
  _rows.type->resize(_rows.value, isSound ? count : 0);
  const auto read = [&](std::span<const Column> columns) {
    for (std::size_t row = 0; isSound && row < count; ++row) {
      auto* record = static_cast<std::byte*>(_rows.type->item(_rows.value, row).value);
      for (const Column& column : columns) reader.Field({column.type, record + column.offset});
      isSound = !reader.HasFailed();
    }
  };
  read(FirstColumns());
  if (reader.Left()) read(LaterColumns());
  if (!isSound) {
    Log::Error("{0} is damaged", _asset);
    _rows.type->resize(_rows.value, 0);
  }
  for (int row : Index())
    Log::Error("{0} config has same key {1}: {2}", _name, _rows.type->itemType->names()[0], KeyText(row));
  _isLoad = isSound;
}

int TableBase::RowOf(const void* record) const {
  return static_cast<int>((static_cast<const std::byte*>(record) - _first) / static_cast<std::ptrdiff_t>(_size));
}

std::vector<std::byte> TableBase::Bytes() const {
  Writer writer;
  const std::size_t count = _rows.type->count(_rows.value);
  writer.Number(static_cast<std::int32_t>(count));
  for (const std::span<const Column> columns : {FirstColumns(), LaterColumns()})
    for (std::size_t row = 0; row < count; ++row) {
      auto* record = static_cast<std::byte*>(_rows.type->item(_rows.value, row).value);
      for (const Column& column : columns) writer.Field({column.type, record + column.offset});
    }
  return std::move(writer.bytes);
}

std::vector<std::string> SplitText(std::string_view text, char separator) {
  std::vector<std::string> pieces;
  for (std::size_t start = 0; !text.empty() && start <= text.size();) {
    const std::size_t end = std::min(text.find(separator, start), text.size());
    pieces.emplace_back(text.substr(start, end - start));
    start = end + 1;
  }
  return pieces;
}

std::vector<IntPair> detail::ReadPairs(std::string_view text, char entries, char parts) {
  std::vector<IntPair> pairs;
  if (entries == parts) {
    const auto pieces = SplitText(text, parts);
    if (pieces.size() % 2) return {};
    for (std::size_t i = 0; i < pieces.size(); i += 2) {
      IntPair& pair = pairs.emplace_back();
      if (!ParseInt(pieces[i], pair.first) || !ParseInt(pieces[i + 1], pair.second)) return {};
    }
    return pairs;
  }
  for (const std::string& entry : SplitText(text, entries)) {
    const auto pieces = SplitText(entry, parts);
    IntPair pair;
    if (pieces.size() == 2 && ParseInt(pieces[0], pair.first) && ParseInt(pieces[1], pair.second))
      pairs.push_back(pair);
  }
  return pairs;
}

std::vector<int> ReadNumbers(std::string_view text) {
  std::vector<int> numbers;
  for (std::size_t start = 0; start < text.size();) {
    const std::size_t end = std::min(text.find_first_of(";|", start), text.size());
    int number = 0;
    if (ParseInt(text.substr(start, end - start), number)) numbers.push_back(number);
    start = end + 1;
  }
  return numbers;
}
