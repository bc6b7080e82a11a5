#include "engine/Json.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <iterator>
#include <limits>
#include <nlohmann/json.hpp>
#include <utility>
#include <vector>

#include "engine/Utf8.h"

namespace {
// ---- writing
class Writer {
 public:
  explicit Writer(bool indented) : _indented(indented) {
    if (indented) text = "\n";
  }

  void Write(const FieldRef& value) {
    const Type& type = *value.type;
    switch (type.kind) {
      case Type::Bool: text += value.As<bool>() ? "true" : "false"; break;
      case Type::Int:
      case Type::Enum: Append("{}", value.As<int>()); break;
      case Type::Int64: Append("{}", value.As<std::int64_t>()); break;
      case Type::Float: WriteFloat(value.As<float>()); break;
      case Type::Double: WriteDouble(value.As<double>()); break;
      case Type::Text: WriteText(value.As<std::string>()); break;
      case Type::Colour: WriteText(ToText(value)); break;
      case Type::Vec2: {
        const glm::vec2& v = value.As<glm::vec2>();
        text += '[';
        WriteFloat(v.x);
        text += ',';
        WriteFloat(v.y);
        text += ']';
        break;
      }
      case Type::List:
        Open('[');
        for (std::size_t i = 0, n = type.count(value.value); i < n; ++i) {
          StartLine(i == 0);
          Write(type.item(value.value, i));
        }
        Close(']');
        break;
      case Type::Map: {
        std::size_t widest = 0;
        Open('{');
        for (std::size_t i = 0, n = type.count(value.value); i < n; ++i) {
          const FieldRef key = type.key(value.value, i);
          StartLine(i == 0);
          WriteName(key.type->kind == Type::Enum ? fmt::to_string(key.As<int>()) : ToText(key), widest);
          Write(type.item(value.value, i));
        }
        Close('}');
        break;
      }
      case Type::Record: {
        const auto& names = type.names();
        const std::size_t first = _fields.size();
        type.fields(value.value, _fields);
        std::size_t widest = 0;
        Open('{');
        for (std::size_t i = 0; i < names.size(); ++i) {
          StartLine(i == 0);
          WriteName(names[i], widest);
          Write(FieldRef(_fields[first + i]));
        }
        Close('}');
        _fields.resize(first);
        break;
      }
      case Type::Nullable:
        if (type.count(value.value))
          Write(type.item(value.value, 0));
        else
          text += "null";
        break;
      case Type::Link: text += "null"; break;
    }
  }

  std::string text;

 private:
  template <class... A>
  void Append(fmt::format_string<A...> format, A&&... arguments) {
    text += fmt::format(format, std::forward<A>(arguments)...);
  }

  // JSON knows no infinity; the reader takes null as "no value".
  void WriteFloat(float value) {
    if (!std::isfinite(value)) {
      text += "null";
      return;
    }
    const std::size_t start = text.size();
    Append("{}", value);
    std::replace(text.begin() + static_cast<std::ptrdiff_t>(start), text.end(), 'e', 'E');
  }
  void WriteDouble(double value) {
    if (!std::isfinite(value)) {
      text += "null";
      return;
    }
    const std::size_t start = text.size();
    Append("{:.15G}", value);
    if (text.find_first_of(".E", start) == std::string::npos) text += ".0";
  }

  void WriteText(std::string_view value) {
    text += '"';
    while (!value.empty()) {
      const char32_t c = NextCharacter(value);
      switch (c) {
        case '"': text += "\\\""; break;
        case '\\': text += "\\\\"; break;
        case '\b': text += "\\b"; break;
        case '\f': text += "\\f"; break;
        case '\n': text += "\\n"; break;
        case '\r': text += "\\r"; break;
        case '\t': text += "\\t"; break;
        default:
          if (c >= 32 && c <= 126)
            text += static_cast<char>(c);
          else if (c < 0x10000)
            Append("\\u{:04X}", static_cast<unsigned>(c));
          else
            Append("\\u{:04X}\\u{:04X}", static_cast<unsigned>(0xD7C0 + (c >> 10)),
                   static_cast<unsigned>(0xDC00 + (c & 0x3FF)));
      }
    }
    text += '"';
  }

  void WriteName(std::string_view name, std::size_t& widest) {
    WriteText(name);
    if (_indented) {
      widest = std::max(widest, name.size());
      text.append(widest - name.size() + 1, ' ');
    }
    text += _indented ? ": " : ":";
  }

  void Open(char bracket) {
    text += bracket;
    ++_depth;
  }
  void StartLine(bool isFirst) {
    if (!isFirst) text += ',';
    if (_indented) text.append(1, '\n').append(_depth * 4, ' ');
  }
  void Close(char bracket) {
    --_depth;
    if (_indented) text.append(1, '\n').append(_depth * 4, ' ');
    text += bracket;
  }

  const bool _indented;
  std::size_t _depth = 0;
  std::vector<FieldRef> _fields;  // of all records that are open
};

// ---- reading
// Fills values while the text is parsed, so that a hostile text costs no more than its own length.
class Reader final : public nlohmann::json_sax<nlohmann::json> {
 public:
  explicit Reader(const FieldRef& value) : _root(value) {}

  bool null() override {
    if (_skipped) return true;
    const FieldRef value = Next(false);
    if (!value.type) return true;
    switch (value.type->kind) {
      case Type::Text: value.As<std::string>().clear(); break;
      case Type::List:
      case Type::Map:
      case Type::Nullable: value.type->resize(value.value, 0); break;
      default: break;
    }
    return true;
  }
  bool boolean(bool read) override {
    const FieldRef value = Next();
    if (!value.type) return true;
    if (value.type->kind != Type::Bool) return Misfit();
    value.As<bool>() = read;
    return true;
  }
  bool number_integer(number_integer_t read) override { return Number(read); }
  bool number_unsigned(number_unsigned_t read) override { return Number(read); }
  bool number_float(number_float_t read, const string_t&) override { return Number(read); }
  bool string(string_t& read) override {
    const FieldRef value = Next();
    if (!value.type) return true;
    if (value.type->kind == Type::Colour) return ParseColour(read, value.As<Colour>()) || Misfit();
    if (value.type->kind != Type::Text) return Misfit();
    value.As<std::string>() = std::move(read);
    return true;
  }
  bool binary(binary_t&) override { return false; }

  bool start_object(std::size_t) override {
    return Open([](Type::Kind kind) { return kind == Type::Record || kind == Type::Map; });
  }
  bool end_object() override { return Close(); }
  bool start_array(std::size_t) override {
    return Open([](Type::Kind kind) { return kind == Type::List || kind == Type::Vec2; });
  }
  bool end_array() override { return Close(); }

  bool key(string_t& name) override {
    if (_skipped) return true;
    Level& level = _levels.back();
    level.member = {nullptr, nullptr};
    if (level.value.type->kind == Type::Record) {
      level.member = FindField(*level.value.type, level.value.value, name);
      return true;
    }
    const Type& keyType = *level.value.type->keyType;
    if (keyType.kind == Type::Text) {
      level.member = level.value.type->insert(level.value.value, &name);
      return true;
    }
    int number = 0;
    if ((keyType.kind != Type::Int && keyType.kind != Type::Enum) || !ParseInt(name, number)) return Misfit();
    level.member = level.value.type->insert(level.value.value, &number);
    return true;
  }

  bool parse_error(std::size_t, const std::string&, const nlohmann::json::exception&) override { return false; }

  bool Fits() const { return _fits; }

 private:
  struct Level {
    FieldRef value;
    FieldRef member{nullptr, nullptr};  // records and maps: what the last name stands for
    std::size_t count = 0;              // lists
  };
  static constexpr std::size_t MOST_LEVELS = 64;

  // The value stays as it is, and the rest is read.
  bool Misfit() {
    _fits = false;
    return true;
  }

  // Where the next value goes; no type if nobody wants it. With open, what may be absent is made.
  FieldRef Next(bool open = true) {
    if (_skipped) return {nullptr, nullptr};
    FieldRef value = _root;
    if (!_levels.empty()) {
      Level& level = _levels.back();
      const Type& type = *level.value.type;
      if (type.kind == Type::List) {
        type.resize(level.value.value, level.count + 1);
        value = type.item(level.value.value, level.count++);
      } else if (type.kind == Type::Vec2) {
        glm::vec2& v = level.value.As<glm::vec2>();
        value = level.count < 2 ? FieldRef{&TypeOf<float>::type, &v[static_cast<int>(level.count)]}
                                : FieldRef{nullptr, nullptr};
        ++level.count;
      } else {
        value = level.member;
      }
    }
    while (open && value.type && value.type->kind == Type::Nullable) {
      value.type->resize(value.value, 1);
      value = value.type->item(value.value, 0);
    }
    return value;
  }

  template <class N>
  bool Number(N read) {
    const FieldRef value = Next();
    if (!value.type) return true;
    switch (value.type->kind) {
      case Type::Int:
      case Type::Enum: return Whole(read, value.As<int>()) || Misfit();
      case Type::Int64: return Whole(read, value.As<std::int64_t>()) || Misfit();
      case Type::Float:
        if (!std::isfinite(static_cast<float>(read))) return Misfit();
        value.As<float>() = static_cast<float>(read);
        return true;
      case Type::Double: value.As<double>() = static_cast<double>(read); return true;
      default: return Misfit();
    }
  }
  template <class T, class N>
  static bool Whole(N read, T& value) {
    if constexpr (std::is_floating_point_v<N>) {
      // -min is a power of two, so it is exact where max is not
      constexpr N END = -static_cast<N>(std::numeric_limits<T>::min());
      if (!(read >= -END && read < END)) return false;
    } else if (!std::in_range<T>(read)) {
      return false;
    }
    value = static_cast<T>(read);
    return true;
  }

  template <class F>
  bool Open(F takes) {
    const FieldRef value = Next();
    if (!value.type) {
      ++_skipped;
      return true;
    }
    if (_levels.size() >= MOST_LEVELS) return false;
    if (!takes(value.type->kind)) {
      ++_skipped;
      return Misfit();
    }
    if (value.type->resize) value.type->resize(value.value, 0);
    _levels.push_back({value});
    return true;
  }
  bool Close() {
    if (_skipped)
      --_skipped;
    else
      _levels.pop_back();
    return true;
  }

  FieldRef _root;
  std::vector<Level> _levels;
  std::size_t _skipped = 0;  // levels that are open inside a member nobody wants
  bool _fits = true;
};
}  // namespace

std::string ToJson(const FieldRef& value) {
  Writer writer(false);
  writer.Write(value);
  return std::move(writer.text);
}

std::string ToIndentedJson(const FieldRef& value) {
  Writer writer(true);
  writer.Write(value);
  return std::move(writer.text);
}

bool FromJson(const FieldRef& value, std::string_view text) {
  Reader reader(value);
  return nlohmann::json::sax_parse(text, &reader) && reader.Fits();
}

std::size_t FindJsonError(std::string_view text) {
  try {
    (void)nlohmann::json::parse(text);
    return text.npos;
  } catch (const nlohmann::json::parse_error& error) {
    return error.byte ? error.byte - 1 : 0;
  } catch (const nlohmann::json::out_of_range&) {
    return 0;  // a number that no double holds; nobody says where it stands
  }
}
