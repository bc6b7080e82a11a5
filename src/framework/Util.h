#pragma once
#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <variant>

#include "engine/Colour.h"

enum class ELanguageType;
struct LanguageCfg;

// A number or a text that goes into the placeholder of another.
struct TextArg {
  TextArg(std::integral auto number) : value(static_cast<std::int64_t>(number)) {}
  TextArg(double number) : value(number) {}
  TextArg(float number);  // 0.1f is 0.1
  TextArg(std::string_view text) : value(text) {}
  TextArg(const std::string& text) : value(std::string_view(text)) {}
  TextArg(const char* text) : value(std::string_view(text)) {}
  std::variant<std::int64_t, double, std::string_view> value;
};

// Texts as players read them. Numbers look the same in every language.
namespace Util {
// Fills {0}, {1} and so on. {0,5} and {0,-5} make it that wide; {0:00} and {0:D2} write at least two digits, {0:0.##}
// up to two decimals, {0:F1} exactly one, {0:P0} and {0:0.#%} a percentage; {{ is a brace. A text with a broken
// placeholder stays as it is.
std::string Format(std::string_view text, std::span<const TextArg> args);
template <class... A>
std::string Format(std::string_view text, const A&... args) {
  return Format(text, std::span<const TextArg>({TextArg(args)...}));
}

// The text of a key in the player's language, the key itself if there is none. The first text that is shown chooses
// the device's language.
std::string GetLocalize(std::string_view key, std::span<const TextArg> args = {});
template <class... A>
std::string GetLocalize(std::string_view key, const A&... args) {
  return GetLocalize(key, std::span<const TextArg>({TextArg(args)...}));
}
const std::string& GetLocalize(const LanguageCfg& row, ELanguageType language);
ELanguageType GetSystemLanguage();
// The localised text with `target` in place of each `placeholder`; empty if it has none.
std::string ReplaceTargetText(std::string_view key, std::string_view target, std::string_view placeholder);

// An attribute: a whole number, halves to the even one, or `decimals` decimals that go if they are all zero.
std::string ToStringDecimal(double value, bool isPercent, int decimals, bool isInteger);
// The text of the key as a short line that rises and fades, in front of most windows or of all.
void FloatTips(std::string_view key, std::span<const TextArg> args = {});
template <class... A>
void FloatTips(std::string_view key, const A&... args) {
  FloatTips(key, std::span<const TextArg>({TextArg(args)...}));
}
void TopFloatTips(std::string_view key);
void ShowTip(std::string text);                 // the same with the text itself
int GetLength(std::string_view text);           // of a name: 2 for what is no ASCII, and for a question mark
std::string GetDate();                          // today, 2026-03-05
int GetIntVersion();                            // 123 for 1.2.3
Colour HexToColor(std::string_view text);       // white if it is none
std::string_view GetRGB(int code);              // 1 to 8; six digits without #
std::string_view GetRGBByQuality(int quality);  // 1 to 7, otherwise empty
}  // namespace Util

namespace Extend {
// Counters: 9999, 12.5K, 3.46M. A whole number below that is rounded up.
std::string ToShort(double value, bool isInt);
inline std::string ToShort(std::int64_t value) { return ToShort(static_cast<double>(value), true); }
}  // namespace Extend
