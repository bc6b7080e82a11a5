#include "framework/Util.h"

#include <cassert>
#include <charconv>

#include "config/Enums.h"
#include "engine/Button.h"
#include "engine/Device.h"
#include "engine/Utf8.h"
#include "framework/Languages.h"
#include "framework/SettingModule.h"
#include "framework/TimeHelper.h"
#include "framework/UIManager.h"
#include "services/actions/KorvoSDK.h"

namespace {
double FromDigits(double value, const char* format) {
  char text[32];
  const auto end = fmt::format_to_n(text, sizeof(text), fmt::runtime(format), value).out;
  std::from_chars(text, end, value);
  return value;
}

// Halves go away from zero, as a player would round what he can read: 1.005 is a half although its double is less.
std::string Decimals(double value, int least, int most) {
  const double scale = std::pow(10, most);
  std::string text = fmt::format("{:.{}f}", std::round(FromDigits(value * scale, "{:.15g}")) / scale, most);
  for (int i = most; i > least && text.back() == '0'; --i) text.pop_back();
  if (text.back() == '.') text.pop_back();
  if (text.front() == '-' && text.find_first_of("123456789") == text.npos) text.erase(0, 1);
  return text;
}

void PadDigits(std::string& text, std::size_t least) {
  const std::size_t sign = text.starts_with('-');
  const std::size_t digits = std::min(text.find('.'), text.size()) - sign;
  if (digits < least) text.insert(sign, least - digits, '0');
}

// "D2", "F1", "P0" or a picture of the number such as "00", "0.##" and "0.#%".
bool AppendNumber(std::string& out, double value, std::string_view form) {
  const char kind = static_cast<char>(form.front() & ~32);
  std::string text;
  if (kind == 'D' || kind == 'F' || kind == 'P') {
    int count = 0;
    if (form.size() > 1 && (!ParseInt(form.substr(1), count) || count < 0 || count > 15)) return false;
    text = Decimals(kind == 'P' ? value * 100 : value, kind == 'D' ? 0 : count, kind == 'D' ? 0 : count);
    if (kind == 'D') PadDigits(text, static_cast<std::size_t>(count));
    if (kind == 'P') text += '%';
  } else {
    const bool isPercent = form.ends_with('%');
    if (isPercent) form.remove_suffix(1);
    const std::size_t point = std::min(form.find('.'), form.size());
    const std::string_view whole = form.substr(0, point);
    const std::string_view part = form.substr(std::min(point + 1, form.size()));
    if (whole.find_first_not_of("0#") != whole.npos || part.find_first_not_of("0#") != part.npos || part.size() > 15)
      return false;
    text = Decimals(isPercent ? value * 100 : value, static_cast<int>(std::count(part.begin(), part.end(), '0')),
                    static_cast<int>(part.size()));
    PadDigits(text, static_cast<std::size_t>(std::count(whole.begin(), whole.end(), '0')));
    if (isPercent) text += '%';
  }
  out += text;
  return true;
}

bool AppendArg(std::string& out, const TextArg& arg, std::string_view form) {
  if (const auto* text = std::get_if<std::string_view>(&arg.value)) {
    out += *text;
    return true;
  }
  const auto* whole = std::get_if<std::int64_t>(&arg.value);
  const double number = whole ? static_cast<double>(*whole) : std::get<double>(arg.value);
  if (!form.empty()) return AppendNumber(out, number, form);
  out += whole ? fmt::to_string(*whole) : fmt::format("{:.15G}", number);
  return true;
}

// What stands between the braces: INDEX[,WIDTH][:FORM]
bool AppendPlaceholder(std::string& out, std::string_view inside, std::span<const TextArg> args) {
  std::string_view form;
  if (const std::size_t colon = inside.find(':'); colon != inside.npos) {
    form = inside.substr(colon + 1);
    inside = inside.substr(0, colon);
  }
  int width = 0, index = 0;
  if (const std::size_t comma = inside.find(','); comma != inside.npos) {
    if (!ParseInt(inside.substr(comma + 1), width) || std::abs(width) > 1000) return false;
    inside = inside.substr(0, comma);
  }
  if (!ParseInt(inside, index) || index < 0 || static_cast<std::size_t>(index) >= args.size()) return false;
  const std::size_t start = out.size();
  if (!AppendArg(out, args[static_cast<std::size_t>(index)], form)) return false;
  const std::size_t length = out.size() - start, wanted = static_cast<std::size_t>(std::abs(width));
  if (length < wanted) out.insert(width > 0 ? start : out.size(), wanted - length, ' ');
  return true;
}

void ReplaceAll(std::string& text, std::string_view from, std::string_view to) {
  for (std::size_t at = 0; (at = text.find(from, at)) != text.npos; at += to.size()) text.replace(at, from.size(), to);
}
}  // namespace

TextArg::TextArg(float number) : value(FromDigits(number, "{:.7g}")) {}

std::string Util::Format(std::string_view text, std::span<const TextArg> args) {
  std::string out;
  for (std::size_t i = 0; i < text.size(); ++i) {
    const char c = text[i];
    if (c != '{' && c != '}') {
      out += c;
    } else if (i + 1 < text.size() && text[i + 1] == c) {
      out += c;
      ++i;
    } else {
      const std::size_t end = text.find('}', i);
      if (c == '}' || end == text.npos || !AppendPlaceholder(out, text.substr(i + 1, end - i - 1), args))
        return std::string(text);
      i = end;
    }
  }
  return out;
}

const std::string& Util::GetLocalize(const LanguageCfg& row, ELanguageType language) {
  return row.*LanguageOf(language).column;
}

ELanguageType Util::GetSystemLanguage() {
  const std::string device = Device::Language();
  for (const char* region : {"-TW", "-HK", "-MO"})
    if (device.starts_with("zh") && device.ends_with(region)) return ELanguageType::ZhChinese;
  const std::string_view spoken = std::string_view(device).substr(0, device.find('-'));  // also "kok", no Korean
  for (const Language& language : Languages())
    if (spoken == language.code.substr(0, 2)) return language.type;
  return ELanguageType::English;
}

std::string Util::GetLocalize(std::string_view key, std::span<const TextArg> args) {
  std::string text;
  if (const LanguageCfg* row = LanguageConfig::Get(key)) {
    SettingModule& settings = SettingModule::Instance();
    if (settings.Language() == ELanguageType::None) settings.SetLanguage(GetSystemLanguage());
    text = GetLocalize(*row, settings.Language());
  }
  if (text.empty())
    text = key;
  else if (!args.empty())
    text = Format(text, args);
  ReplaceAll(text, "\\n", "\n");
  return text;
}

std::string Util::ReplaceTargetText(std::string_view key, std::string_view target, std::string_view placeholder) {
  std::string text = GetLocalize(key);
  if (text.find(placeholder) == text.npos) return {};
  ReplaceAll(text, placeholder, target);
  return text;
}

class UIFloatTips;
void Util::ShowTip(std::string text) {
  AnswerClick("tip");
  UIManager::OpenWindow<UIFloatTips>(EWindowLayer::Float, std::move(text));
}
void Util::FloatTips(std::string_view key, std::span<const TextArg> args) { ShowTip(GetLocalize(key, args)); }
void Util::TopFloatTips(std::string_view key) {
  UIManager::OpenWindowWithOrder<UIFloatTips>(EWindowLayer::Float, 2000, GetLocalize(key));
}

std::string Util::ToStringDecimal(double value, bool isPercent, int decimals, bool isInteger) {
  if (isInteger) return fmt::format("{}", static_cast<std::int64_t>(std::nearbyint(value)));
  std::string text = Decimals(isPercent ? value * 100 : value, decimals, decimals);
  const std::size_t point = text.find('.');
  if (point != text.npos && text.find_first_not_of('0', point + 1) == text.npos) text.resize(point);
  return isPercent ? text + '%' : text;
}

int Util::GetLength(std::string_view text) {
  int length = 0;
  while (!text.empty()) {
    const char32_t c = NextCharacter(text);
    length += c < 128 && c != '?' ? 1 : c > 0xFFFF ? 4 : 2;
  }
  return length;
}
std::string Util::GetDate() {
  const std::chrono::year_month_day today(std::chrono::floor<std::chrono::days>(TimeHelper::GetDateTimeNow()));
  return fmt::format("{}-{:02}-{:02}", static_cast<int>(today.year()), static_cast<unsigned>(today.month()),
                     static_cast<unsigned>(today.day()));
}
int Util::GetIntVersion() {
  std::string version = Korvo::KorvoSDK::UTGetVersionName();
  std::erase(version, '.');
  int number = 0;
  ParseInt(version, number);
  return number;
}
Colour Util::HexToColor(std::string_view text) {
  Colour colour;
  return ParseColour(text, colour) ? colour.WithAlpha(1) : Colour();
}

std::string_view Util::GetRGB(int code) {
  constexpr std::string_view COLOURS[] = {"610A0A", "121111", "612F06", "07224b",
                                          "103106", "2db12d", "d93450", "ffffff"};
  assert(code >= 1 && code <= 8);
  return COLOURS[code - 1];
}

std::string_view Util::GetRGBByQuality(int quality) {
  constexpr std::string_view COLOURS[] = {"c4d6d6", "c1ec6a", "93bbfc", "b897ff", "f8ae60", "fa8681", "fffd63"};
  if (quality >= 1 && quality <= 7) return COLOURS[quality - 1];
  Log::Error("暂未品质{0}所对应的颜色!", quality);
  return {};
}

std::string Extend::ToShort(double value, bool isInt) {
  constexpr const char* UNITS[] = {"", "K", "M", "G", "T", "P", "E", "Z", "Y", "B", "N", "D", "C", "X"};
  constexpr int COUNT = std::size(UNITS);
  constexpr double LARGEST = 9999;
  if (isInt && std::abs(value) < LARGEST) return fmt::to_string(static_cast<int>(std::ceil(value)));
  int unit = 0;
  for (; std::abs(value) > LARGEST && std::isfinite(value); ++unit) value /= 1000;
  const std::string suffix = unit < COUNT ? UNITS[unit] : std::string(UNITS[unit % COUNT]) + UNITS[COUNT - 1];
  const double size = std::abs(value);
  return (size < 1000 ? Decimals(value, 0, size < 100 ? 2 : 1) : Decimals(std::floor(value), 0, 0)) + suffix;
}
