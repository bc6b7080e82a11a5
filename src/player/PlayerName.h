#pragma once
#include <string>
#include <string_view>

// What players may call themselves. Whoever shows such a name does so without markup.
namespace PlayerName {
// Ideographs are wide and count twice; ConstValue::NameLengthLimit is the most.
int WidthOf(char32_t character);
int WidthOf(std::string_view name);

// Letters, digits and words that nobody minds stay; the rest becomes stars, one a character.
std::string Clean(std::string_view name);
// The key of what is wrong with a name that is to be kept; empty if nothing is.
std::string_view FaultOf(std::string_view name);

// Of who has not chosen one: "Player" and the end of his id.
std::string FirstOf(std::string_view userId);

// Somebody's name as windows show it: without what cannot be seen or drawn here, and not longer than any other. If
// nothing is left of it, the one he began with.
std::string Tidy(std::string_view name, std::string_view userId);
}  // namespace PlayerName
