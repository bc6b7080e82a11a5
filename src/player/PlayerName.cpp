#include "player/PlayerName.h"

#include "config/ConstValue.h"
#include "engine/Font.h"
#include "engine/Pack.h"
#include "engine/Utf8.h"

namespace {
constexpr char STAR = '*';

bool IsLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
bool IsAllowed(char32_t c) {
  const bool isDigit = (c >= '0' && c <= '9') || (c >= 0xFF10 && c <= 0xFF19);  // also as Japanese keyboards write them
  return isDigit || (c < 0x80 && IsLetter(static_cast<char>(c)));
}

// Controls, letters without a shape, and marks that turn the line around or join what stands beside them.
bool IsUnseen(char32_t c) {
  constexpr std::pair<char32_t, char32_t> UNSEEN[] = {
      {0, 0x1F},        {0x7F, 0x9F},     {0xAD, 0xAD},     {0x115F, 0x1160},  {0x200B, 0x200F},
      {0x2028, 0x202E}, {0x2060, 0x206F}, {0x2800, 0x2800}, {0x3164, 0x3164},  {0xFE00, 0xFE0F},
      {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0}, {0xFFF0, 0xFFFF}, {0xE0000, 0xE0FFF}};
  return std::any_of(std::begin(UNSEEN), std::end(UNSEEN),
                     [c](const auto& range) { return c >= range.first && c <= range.second; });
}

bool IsBlank(char32_t c) { return c == ' ' || c == 0xA0 || (c >= 0x2000 && c <= 0x200A) || c == 0x202F || c == 0x3000; }

std::string StarWords(std::string_view name, std::string_view words) {
  std::string small(name), clean(name);
  for (char& c : small) c = c >= 'A' && c <= 'Z' ? static_cast<char>(c + 'a' - 'A') : c;
  while (!words.empty()) {
    std::string_view word = words.substr(0, words.find('\n'));
    words.remove_prefix(std::min(words.size(), word.size() + 1));
    const bool isAlone = word.starts_with('=');
    if (isAlone) word.remove_prefix(1);
    for (std::size_t at = small.find(word); at != small.npos; at = small.find(word, at + 1)) {
      const std::size_t end = at + word.size();
      const bool isPart = (at > 0 && IsLetter(small[at - 1])) || (end < small.size() && IsLetter(small[end]));
      if (!isAlone || !isPart) clean.replace(at, word.size(), word.size(), STAR);
    }
  }
  return clean;
}
}  // namespace

int PlayerName::WidthOf(char32_t character) { return character >= 0x4E00 && character <= 0x9FA5 ? 2 : 1; }
int PlayerName::WidthOf(std::string_view name) {
  int width = 0;
  while (!name.empty()) width += WidthOf(NextCharacter(name));
  return width;
}

std::string PlayerName::Clean(std::string_view name) {
  const std::string_view words = GamePack().FindText("words");
  if (words.empty()) return std::string(name);
  std::string clean;
  for (std::string_view rest = name; !rest.empty();) {
    const char32_t c = NextCharacter(rest);
    AppendCharacter(clean, IsAllowed(c) ? c : STAR);
  }
  return clean == name ? StarWords(name, words) : clean;
}

std::string_view PlayerName::FaultOf(std::string_view name) {
  if (Clean(name).find(STAR) != std::string::npos) return "Name_Contains_BadWords";
  return WidthOf(name) > ConstValue::NameLengthLimit ? "Name_Exceeds_Length" : "";
}

std::string PlayerName::Tidy(std::string_view name, std::string_view userId) {
  std::string tidy;
  for (int width = 0; !name.empty();) {
    const char32_t c = NextCharacter(name);
    if (IsUnseen(c) || !Fonts::Has(c) || (tidy.empty() && IsBlank(c))) continue;
    width += WidthOf(c);
    if (width > ConstValue::NameLengthLimit) break;
    AppendCharacter(tidy, c);
  }
  return tidy.empty() ? FirstOf(userId) : tidy;
}

std::string PlayerName::FirstOf(std::string_view userId) {
  return fmt::format("Player{}", userId.substr(userId.size() - std::min<std::size_t>(userId.size(), 5)));
}
