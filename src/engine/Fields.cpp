#include "engine/Fields.h"

#include <fmt/format.h>

#include <charconv>
#include <cmath>
#include <map>

#include "engine/Utf8.h"

namespace {
// What stands between the items of a list of that type.
char Separator(const Type& item) {
  if (item.kind == Type::Text) return '|';
  return item.kind == Type::List || item.kind == Type::Vec2 ? '/' : ' ';
}

// The next piece up to the separator. Blanks count once, other separators each time.
bool NextPiece(std::string_view& rest, char separator, std::string_view& piece) {
  if (separator == ' ') rest = Trim(rest);
  if (rest.empty()) return false;
  std::size_t end = rest.find(separator);
  piece = rest.substr(0, end);
  rest = end == std::string_view::npos ? std::string_view{} : rest.substr(end + 1);
  return true;
}

template <class T>
bool ParseNumber(std::string_view text, T& value) {
  text = Trim(text);
  if (!text.empty() && text.front() == '+') text.remove_prefix(1);
  T parsed{};
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), parsed);
  if (error != std::errc{} || end != text.data() + text.size() || text.empty()) return false;
  value = parsed;
  return true;
}

std::map<std::string, Colour, std::less<>>& Palette() {
  static auto& palette = *new std::map<std::string, Colour, std::less<>>;
  return palette;
}
}  // namespace

bool ParseInt(std::string_view text, int& value) { return ParseNumber(text, value); }
bool ParseInt64(std::string_view text, std::int64_t& value) { return ParseNumber(text, value); }
bool ParseFloat(std::string_view text, float& value) { return ParseNumber(text, value); }
bool ParseDouble(std::string_view text, double& value) { return ParseNumber(text, value); }

void NameColour(std::string_view name, Colour colour) { Palette()[std::string(name)] = colour; }

bool ParseColour(std::string_view text, Colour& colour) {
  text = Trim(text);
  if (text.empty()) return false;
  if (text.front() != '#') {
    auto found = Palette().find(text);
    if (found == Palette().end()) return false;
    colour = found->second;
    return true;
  }
  text.remove_prefix(1);
  std::uint32_t value = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, 16);
  if (error != std::errc{} || end != text.data() + text.size() || (text.size() != 6 && text.size() != 8)) return false;
  colour = text.size() == 6 ? Colour::Hex(value) : Colour::Hex(value >> 8, static_cast<int>(value & 255));
  return true;
}

std::vector<std::string_view> detail::SplitNames(std::string_view names) {
  std::vector<std::string_view> all;
  std::string_view name;
  while (NextPiece(names, ',', name)) all.push_back(Trim(name));
  return all;
}

// pretty: "... [E = EKind, V = <EKind::Tower, (EKind)1, ...>]"
std::vector<EnumMember> detail::ParseMembers(std::string_view pretty, int first) {
  std::vector<EnumMember> members;
  pretty.remove_prefix(pretty.find("V = <") + 5);
  pretty = pretty.substr(0, pretty.rfind('>'));
  std::string_view name;
  for (int value = first; NextPiece(pretty, ',', name); ++value) {
    name = name.substr(name.rfind(':') + 1);
    if (name.find(')') == name.npos) members.push_back({Trim(name), value});  // else a number in a cast
  }
  return members;
}

bool FindEnumMember(const std::vector<EnumMember>& members, std::string_view name, int& value) {
  for (const EnumMember& m : members)
    if (m.name == name) {
      value = m.value;
      return true;
    }
  return false;
}

void CopyField(const FieldRef& to, const FieldRef& from) {
  const Type& type = *from.type;
  if (type.copy) return type.copy(to.value, from.value);
  if (type.kind == Type::Record) {
    std::vector<FieldRef> source, target;
    type.fields(from.value, source);
    type.fields(to.value, target);
    for (std::size_t i = 0; i < source.size(); ++i) CopyField(target[i], source[i]);
    return;
  }
  const std::size_t count = type.count(from.value);
  type.resize(to.value, type.kind == Type::Map ? 0 : count);
  for (std::size_t i = 0; i < count; ++i)
    CopyField(type.kind == Type::Map ? type.insert(to.value, type.key(from.value, i).value) : type.item(to.value, i),
              type.item(from.value, i));
}

FieldRef FindField(const Type& record, void* value, std::string_view name) {
  const auto& names = record.names();
  for (std::size_t i = 0; i < names.size(); ++i)
    if (names[i] == name) {
      std::vector<FieldRef> fields;
      record.fields(value, fields);
      return fields[i];
    }
  return {nullptr, nullptr};
}

bool FromText(const FieldRef& field, std::string_view text) {
  switch (field.type->kind) {
    case Type::Bool:
      text = Trim(text);
      if (text != "true" && text != "false" && text != "1" && text != "0") return false;
      field.As<bool>() = text == "true" || text == "1";
      return true;
    case Type::Int: return ParseInt(text, field.As<int>());
    case Type::Int64: return ParseInt64(text, field.As<std::int64_t>());
    case Type::Float: return ParseFloat(text, field.As<float>());
    case Type::Double: return ParseDouble(text, field.As<double>());
    case Type::Text: field.As<std::string>() = text; return true;
    case Type::Enum:
      return ParseInt(text, field.As<int>()) || FindEnumMember(field.type->members(), Trim(text), field.As<int>());
    case Type::Colour: return ParseColour(text, field.As<Colour>());
    case Type::Vec2: {
      std::string_view x, y;
      glm::vec2 value;
      if (!NextPiece(text, ' ', x) || !ParseFloat(x, value.x)) return false;
      value.y = value.x;
      if (NextPiece(text, ' ', y) && !ParseFloat(y, value.y)) return false;
      if (!Trim(text).empty()) return false;
      field.As<glm::vec2>() = value;
      return true;
    }
    case Type::List: {
      const char separator = Separator(*field.type->itemType);
      std::string_view piece;
      std::size_t count = 0;
      field.type->resize(field.value, 0);
      while (NextPiece(text, separator, piece)) {
        field.type->resize(field.value, count + 1);
        if (!FromText(field.type->item(field.value, count++), piece)) return false;
      }
      return true;
    }
    case Type::Map:
    case Type::Record:
    case Type::Nullable:
    case Type::Link: return false;
  }
  return false;
}

std::string ToText(const FieldRef& field) {
  switch (field.type->kind) {
    case Type::Bool: return field.As<bool>() ? "true" : "false";
    case Type::Int: return fmt::to_string(field.As<int>());
    case Type::Int64: return fmt::to_string(field.As<std::int64_t>());
    case Type::Float: return fmt::format("{}", field.As<float>());
    case Type::Double: return fmt::format("{}", field.As<double>());
    case Type::Text: return field.As<std::string>();
    case Type::Enum:
      for (const EnumMember& m : field.type->members())
        if (m.value == field.As<int>()) return std::string(m.name);
      return fmt::to_string(field.As<int>());
    case Type::Colour: {
      const Colour& c = field.As<Colour>();
      return c.a == 255 ? fmt::format("#{:02X}{:02X}{:02X}", c.r, c.g, c.b)
                        : fmt::format("#{:02X}{:02X}{:02X}{:02X}", c.r, c.g, c.b, c.a);
    }
    case Type::Vec2: return fmt::format("{} {}", field.As<glm::vec2>().x, field.As<glm::vec2>().y);
    case Type::List: {
      const char separator = Separator(*field.type->itemType);
      std::string text;
      const std::size_t count = field.type->count(field.value);
      for (std::size_t i = 0; i < count; ++i) {
        std::string piece = ToText(field.type->item(field.value, i));
        text += piece;
        if (i + 1 < count || piece.empty()) text += separator;  // an empty last piece needs its own end
      }
      return text;
    }
    case Type::Map:
    case Type::Record:
    case Type::Nullable:
    case Type::Link: return {};
  }
  return {};
}
