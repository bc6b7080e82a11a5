#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

// The small language inside {...} of the pictures:
//   numbers, 'texts', names, + - * / %, = != > >= < <=, condition ? a : b, brackets,
//   min(a, b)  max(a, b)  round(a)  floor(a)  sin(degrees)  cos(degrees)  dice(number, from, to)
// A name may have a part after a dot, which the caller understands: tone.1 is the second colour of a tone.
class Value {
 public:
  Value(double number = 0) : _value(number) {}
  Value(std::string text) : _value(std::move(text)) {}

  static Value Of(std::string_view text);  // a number if it reads as one
  bool IsNumber() const { return _value.index() == 0; }
  double Number() const { return IsNumber() ? std::get<0>(_value) : 0; }
  std::string Text() const;  // numbers with up to three decimals
  bool operator==(const Value&) const = default;

 private:
  std::variant<double, std::string> _value;
};

using Lookup = std::function<std::optional<Value>(std::string_view name)>;

struct Mistake {
  std::size_t offset = 0;  // in the text that was read
  std::string reason;      // empty: all is well
};

// A text with all its {...} worked out.
std::string Fill(std::string_view text, const Lookup& lookup, Mistake& mistake);
