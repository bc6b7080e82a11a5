#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <variant>

#include "engine/OrderedMap.h"

namespace Korvo {
class Value;
// What an event or a command tells, by name.
using Table = OrderedMap<std::string, Value>;

// A text, a number, a flag, a table of its own, or nothing.
class Value {
 public:
  Value() = default;
  Value(bool value) : _value(value) {}
  Value(int value) : _value(static_cast<std::int64_t>(value)) {}
  Value(std::int64_t value) : _value(value) {}
  Value(float value) : _value(value) {}  // "0.1", not "0.10000000149"
  Value(double value) : _value(value) {}
  Value(const char* value) : _value(std::string(value)) {}
  Value(std::string_view value) : _value(std::string(value)) {}
  Value(std::string value) : _value(std::move(value)) {}
  Value(Table value) : _value(std::make_shared<const Table>(std::move(value))) {}

  bool IsNone() const { return std::holds_alternative<std::monostate>(_value); }
  bool IsText() const { return std::holds_alternative<std::string>(_value); }
  const Table* AsTable() const {
    const auto* table = std::get_if<std::shared_ptr<const Table>>(&_value);
    return table ? table->get() : nullptr;
  }
  std::string ToText() const;  // "True" for a flag; nothing for a table
  bool operator==(const Value& other) const = default;

 private:
  std::variant<std::monostate, bool, std::int64_t, float, double, std::string, std::shared_ptr<const Table>> _value;
};
}  // namespace Korvo
