#include "engine/Utf8.h"

#include <algorithm>

char32_t NextCharacter(std::string_view& text) {
  constexpr char32_t UNKNOWN = 0xFFFD;
  const auto byte = [&](std::size_t i) { return static_cast<unsigned char>(text[i]); };
  const unsigned char first = byte(0);
  const std::size_t length = first < 0x80 ? 1 : first >> 5 == 6 ? 2 : first >> 4 == 14 ? 3 : first >> 3 == 30 ? 4 : 0;
  char32_t character = length == 1 ? first : first & (0x7F >> length);
  bool isValid = length > 0 && length <= text.size();
  for (std::size_t i = 1; isValid && i < length; ++i) {
    isValid = byte(i) >> 6 == 2;
    character = character << 6 | (byte(i) & 0x3F);
  }
  constexpr char32_t SMALLEST[] = {0, 0, 0x80, 0x800, 0x10000};
  if (!isValid || character < SMALLEST[length] || character > 0x10FFFF || (character >= 0xD800 && character < 0xE000)) {
    text.remove_prefix(1);
    return UNKNOWN;
  }
  text.remove_prefix(length);
  return character;
}

std::size_t Utf16Length(std::string_view text) {
  std::size_t length = 0;
  while (!text.empty()) length += NextCharacter(text) > 0xFFFF ? 2 : 1;
  return length;
}

void AppendCharacter(std::string& text, char32_t character) {
  const auto tail = [&](int shift) { text += static_cast<char>(0x80 | (character >> shift & 0x3F)); };
  if (character < 0x80) {
    text += static_cast<char>(character);
  } else if (character < 0x800) {
    text += static_cast<char>(0xC0 | character >> 6);
    tail(0);
  } else if (character < 0x10000) {
    text += static_cast<char>(0xE0 | character >> 12);
    tail(6), tail(0);
  } else {
    text += static_cast<char>(0xF0 | character >> 18);
    tail(12), tail(6), tail(0);
  }
}

void RepairUtf8(std::string& text) {
  if (std::none_of(text.begin(), text.end(), [](char c) { return c & 0x80; })) return;
  std::string repaired;
  repaired.reserve(text.size());
  for (std::string_view rest = text; !rest.empty();) AppendCharacter(repaired, NextCharacter(rest));
  text = std::move(repaired);
}

std::string_view Trim(std::string_view text) {
  constexpr std::string_view BLANKS = " \t\r\n";
  const std::size_t from = text.find_first_not_of(BLANKS);
  return from == text.npos ? std::string_view() : text.substr(from, text.find_last_not_of(BLANKS) - from + 1);
}
