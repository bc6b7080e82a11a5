#include "config/Texts.h"

#include <gtest/gtest.h>

#include "engine/Utf8.h"
#include "framework/Languages.h"
#include "tests/support/Content.h"

namespace {
// European names bend and may begin with a small letter; Chinese, Japanese and Korean ones stay as they are.
bool Names(std::string_view sentence, std::string_view name) {
  constexpr unsigned char ASIAN = 0xE3;  // or above begins a letter
  if (static_cast<unsigned char>(name[0]) >= ASIAN) return sentence.find(name) != sentence.npos;
  for (std::string_view word : SplitText(name, ' ')) {
    NextCharacter(word);
    if (word.size() > 3) word.remove_suffix(2);
    if (sentence.find(word) == sentence.npos) return false;
  }
  return true;
}

struct Longer {
  bool operator()(std::string_view one, std::string_view other) const {
    return one.size() != other.size() ? one.size() > other.size() : one < other;
  }
};

// Who reads of the Comet has to find the tile that is called so, in each language.
TEST(Texts, CallThingsByTheirNames) {
  OpenTables();
  std::map<std::string_view, std::vector<const LanguageCfg*>, Longer> names;  // by what English calls them
  for (const LanguageCfg& text : LanguageConfig::GetList())
    for (std::string_view kind : {"tower", "monster", "role", "prop", "buff"})
      if (text.key.starts_with(fmt::format("{}_name_", kind))) names[text.en].push_back(&text);

  int found = 0;
  for (const LanguageCfg& text : LanguageConfig::GetList()) {
    if (text.key.find("_name_") != text.key.npos) continue;
    std::string english = text.en;
    for (const auto& [name, rows] : names)
      for (std::size_t at = 0; (at = english.find(name, at)) != english.npos; at += name.size()) {
        english.replace(at, name.size(), name.size(), '-');  // a Cold Snap is no Snap
        // At the start of a sentence every word has a capital letter.
        if (at < 2 || english[at - 1] != ' ' || std::string_view(".!?").find(english[at - 2]) != std::string_view::npos)
          continue;
        ++found;
        for (const Language& language : Languages())
          EXPECT_TRUE(std::ranges::any_of(
              rows, [&](const LanguageCfg* row) { return Names(text.*language.column, row->*language.column); }))
              << text.key << " does not say " << rows[0]->*language.column << ": " << text.*language.column;
      }
  }
  EXPECT_GT(found, 20);
}
}  // namespace
