/*
 * Works out the {...} parts of a text by recursive descent: Fill cuts out each part and gives it
 * to a Reader, where one method for each rank of operators calls the next tighter one. Values are
 * computed while reading, with no tree in between, so both sides of a condition are worked out and
 * a mistake in the one not chosen counts too. After a mistake the value means nothing; callers
 * have to look at the Mistake.
 */
#include "pack/Expression.h"

#include <numbers>

namespace {
// Reads one expression. It keeps only references to the text, the lookup and the mistake, so these
// must outlive it.
class Reader {
 public:
  Reader(std::string_view text, const Lookup& lookup, Mistake& mistake)
      : _text(text), _lookup(lookup), _mistake(mistake) {}

  Value All() {
    Value value = Choice();
    Blanks();
    if (_at < _text.size()) Fail(fmt::format("unexpected \"{}\"", _text.substr(_at)));
    return value;
  }

 private:
  // Calling itself for both sides groups to the right: a ? b : c ? d : e reads as a ? b : (c ? d :
  // e). A text as condition counts as 0 and chooses the second side.
  Value Choice() {
    Value condition = Compared();
    if (!Take("?")) return condition;
    Value yes = Choice();
    Expect(":");
    Value no = Choice();
    return condition.Number() != 0 ? yes : no;
  }
  // Signs of two characters are tried first, since ">" would also match the start of ">=". Only =
  // and != compare texts as texts; for the others a text counts as 0. Comparisons do not chain: in
  // 1 < 2 < 3 the second "<" is left over, which All reports.
  Value Compared() {
    Value a = Sum();
    if (Take("!=")) return double(a != Sum());
    if (Take(">=")) return double(a.Number() >= Sum().Number());
    if (Take("<=")) return double(a.Number() <= Sum().Number());
    if (Take("=")) return double(a == Sum());
    if (Take(">")) return double(a.Number() > Sum().Number());
    if (Take("<")) return double(a.Number() < Sum().Number());
    return a;
  }
  // The loop groups to the left: 7 - 2 - 1 is 4, not 6.
  Value Sum() {
    Value a = Product();
    for (;;) {
      if (Take("+"))
        a = Number(a) + Number(Product());
      else if (Take("-"))
        a = Number(a) - Number(Product());
      else
        return a;
    }
  }
  // The rest takes the sign of the left side: -7 % 3 is -1.
  Value Product() {
    Value a = Single();
    for (;;) {
      if (Take("*"))
        a = Number(a) * Number(Single());
      else if (Take("/"))
        a = Number(a) / Divisor(Single());
      else if (Take("%"))
        a = std::fmod(Number(a), Divisor(Single()));
      else
        return a;
    }
  }
  Value Single() {
    Blanks();
    if (Take("-")) return -Number(Single());
    if (Take("(")) {
      Value value = Choice();
      Expect(")");
      return value;
    }
    // A quoted text has no escapes and stays a text even if it looks like a number, so '5' + 1 is
    // a mistake.
    if (Take("'")) {
      std::size_t end = std::min(_text.find('\'', _at), _text.size());
      Value value(std::string(_text.substr(_at, end - _at)));
      _at = end;
      Expect("'");
      return value;
    }
    std::size_t start = _at;
    while (_at < _text.size() &&
           (std::isalnum(static_cast<unsigned char>(_text[_at])) || _text[_at] == '.' || _text[_at] == '_'))
      ++_at;
    std::string_view word = _text.substr(start, _at - start);
    if (word.empty()) {
      Fail("a number or a name is missing");
      return 0.;
    }
    if (Value number = Value::Of(word); number.IsNumber()) return number;
    if (Take("(")) return Call(word, start);
    if (auto known = _lookup(word)) return *known;
    // Back to the start of the word, because Fail notes the current position.
    _at = start;
    Fail(fmt::format("nothing is called \"{}\"", word));
    return 0.;
  }
  // At least one value is needed. A known name with the wrong number of values ends in the same
  // mistake as an unknown name.
  Value Call(std::string_view name, std::size_t start) {
    std::vector<double> a;
    do a.push_back(Number(Choice()));
    while (Take(","));
    Expect(")");
    constexpr double DEGREE = std::numbers::pi / 180;
    if (a.size() == 1 && name == "round") return std::round(a[0]);
    if (a.size() == 1 && name == "floor") return std::floor(a[0]);
    if (a.size() == 1 && name == "sin") return std::sin(a[0] * DEGREE);
    if (a.size() == 1 && name == "cos") return std::cos(a[0] * DEGREE);
    if (a.size() == 2 && name == "min") return std::min(a[0], a[1]);
    if (a.size() == 2 && name == "max") return std::max(a[0], a[1]);
    if (a.size() == 3 && name == "dice") return a[1] + (a[2] - a[1]) * Dice(a[0]);
    _at = start;
    Fail(fmt::format("there is no {}() with {} values", name, a.size()));
    return 0.;
  }
  // Always the same "random" share for the same number.
  static double Dice(double number) {
    // Three decimals count: 1 and 1.0004 both become 1000 and give the same share. The unsigned
    // products may wrap.
    auto bits = static_cast<std::uint64_t>(std::llround(number * 1000)) + 0x9e3779b97f4a7c15u;
    bits = (bits ^ (bits >> 30)) * 0xbf58476d1ce4e5b9u;
    bits = (bits ^ (bits >> 27)) * 0x94d049bb133111ebu;
    // The upper 53 bits divided by 2^53 give a share from 0 to just below 1, which a double holds
    // exactly.
    return static_cast<double>((bits ^ (bits >> 31)) >> 11) / 9007199254740992.;
  }

  double Number(const Value& value) {
    if (!value.IsNumber()) Fail(fmt::format("\"{}\" is no number", value.Text()));
    return value.Number();
  }
  // Answers 1 in place of 0 so that the calculation can go on after the mistake is noted.
  double Divisor(const Value& value) {
    double number = Number(value);
    if (number == 0) Fail("division by 0");
    return number == 0 ? 1 : number;
  }
  void Blanks() {
    while (_at < _text.size() && _text[_at] == ' ') ++_at;
  }
  bool Take(std::string_view sign) {
    Blanks();
    if (!_text.substr(_at).starts_with(sign)) return false;
    _at += sign.size();
    return true;
  }
  void Expect(std::string_view sign) {
    if (!Take(sign)) Fail(fmt::format("\"{}\" is missing", sign));
  }
  // Only the first mistake is kept. Jumping to the end makes every later Take fail, which ends all
  // loops and calls without further checks.
  void Fail(std::string reason) {
    if (_mistake.reason.empty()) _mistake = {_at, std::move(reason)};
    _at = _text.size();
  }

  std::string_view _text;
  const Lookup& _lookup;
  Mistake& _mistake;
  std::size_t _at = 0;
};
}  // namespace

Value Value::Of(std::string_view text) {
  double number = 0;
  return ParseDouble(text, number) ? Value(number) : Value(std::string(text));
}

// The zeros go before the dot, so 100.000 becomes "100." and then "100", keeping its own zeros.
// -0.0001 is rounded to "-0.000" and ends as "0".
std::string Value::Text() const {
  if (!IsNumber()) return std::get<1>(_value);
  std::string text = fmt::format("{:.3f}", Number());
  text.erase(text.find_last_not_of('0') + 1);
  if (text.ends_with('.')) text.pop_back();
  return text == "-0" ? "0" : text;
}

std::string Fill(std::string_view text, const Lookup& lookup, Mistake& mistake) {
  std::string filled;
  for (std::size_t at = 0; at < text.size();) {
    std::size_t open = std::min(text.find('{', at), text.size());
    filled += text.substr(at, open - at);
    if (open == text.size()) break;
    std::size_t close = text.find('}', open);
    if (close == text.npos) {
      mistake = {open, "\"}\" is missing"};
      break;
    }
    Mistake inner;
    filled += Reader(text.substr(open + 1, close - open - 1), lookup, inner).All().Text();
    // The offset is moved from the expression to the whole text: an unknown name in "x={foo}" has
    // offset 0 inside and 3 outside.
    if (!inner.reason.empty() && mistake.reason.empty()) mistake = {open + 1 + inner.offset, std::move(inner.reason)};
    at = close + 1;
  }
  return filled;
}
