#pragma once
#include <string>
#include <string_view>

// Takes the next character off the front of a text; U+FFFD for each byte that belongs to none.
char32_t NextCharacter(std::string_view& text);
// In the units in which names are counted: two for what lies beyond U+FFFF.
std::size_t Utf16Length(std::string_view text);
void AppendCharacter(std::string& text, char32_t character);
// Puts U+FFFD in place of every byte that belongs to no character.
void RepairUtf8(std::string& text);
std::string_view Trim(std::string_view text);  // without the blanks and ends of lines around it
