#include "engine/Colour.h"

namespace {
std::string_view NextWord(std::string_view& rest) {
  rest.remove_prefix(std::min(rest.find_first_not_of(" \t\r"), rest.size()));
  std::string_view word = rest.substr(0, rest.find_first_of(" \t\r"));
  rest.remove_prefix(word.size());
  return word;
}
}  // namespace

int NameColours(std::string_view list) {
  for (int number = 1; !list.empty(); ++number) {
    std::string_view line = list.substr(0, list.find('\n'));
    list.remove_prefix(std::min(line.size() + 1, list.size()));
    std::string_view name = NextWord(line);
    if (name.empty()) continue;
    std::vector<Colour> colours;
    for (std::string_view word = NextWord(line); word.starts_with('#'); word = NextWord(line))
      if (!ParseColour(word, colours.emplace_back())) return number;
    if (colours.empty()) return number;
    if (colours.size() == 1) NameColour(name, colours[0]);
    for (std::size_t i = 0; colours.size() > 1 && i < colours.size(); ++i)
      NameColour(fmt::format("{}.{}", name, i), colours[i]);
  }
  return 0;
}
