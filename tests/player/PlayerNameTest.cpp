#include "player/PlayerName.h"

#include <gtest/gtest.h>

#include "config/ConstValue.h"
#include "engine/Pack.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"

namespace {
TEST(PlayerName, KeepsLettersAndDigitsAndNoBadWords) {
  Game game;
  OpenContent();
  ConstValue::NameLengthLimit = 12;
  const struct {
    const char *name, *clean;
  } CASES[] = {
      {"Player23456", "Player23456"},
      {"Ann Lee", "Ann*Lee"},
      {"José", "Jos*"},
      {"小蕨", "**"},
      {"<b>Ann", "*b*Ann"},
      {"x\xFFy", "x*y"},
      {"Ada１", "Ada１"},  // a digit from a Japanese keyboard
      {"", ""},
      // alone or anywhere, in any case, and as those type it who have no accents
      {"ass", "***"},
      {"xAss9", "xAss9"},
      {"7Ass9", "7***9"},
      {"FuckYou", "****You"},
      {"Enculeeeee", "*******eee"},
      {"Arschloch1", "*********1"},
      // and good names that hold one
      {"Butter", "Butter"},
      {"Grape", "Grape"},
      {"Cassandra", "Cassandra"},
  };
  for (const auto& row : CASES) EXPECT_EQ(PlayerName::Clean(row.name), row.clean) << row.name;

  EXPECT_EQ(PlayerName::FaultOf("Ada"), "");
  EXPECT_EQ(PlayerName::FaultOf("Ann*Lee"), "Name_Contains_BadWords");
  EXPECT_EQ(PlayerName::FaultOf("abcdefghijkl"), "");
  EXPECT_EQ(PlayerName::FaultOf("abcdefghijklm"), "Name_Exceeds_Length");
  EXPECT_EQ(PlayerName::WidthOf("小蕨ab"), 6);

  GamePack() = Pack();  // without the list of words anything may be written, up to its length
  EXPECT_EQ(PlayerName::FaultOf("小蕨 Ann"), "");
  EXPECT_EQ(PlayerName::FaultOf("一二三四五六七"), "Name_Exceeds_Length");
}

TEST(PlayerName, ShowsNothingUnseenOfNamesFromElsewhere) {
  OpenContent();
  ConstValue::NameLengthLimit = 12;
  const auto tidy = [](const std::string& name) { return PlayerName::Tidy(name, "id-12345"); };
  EXPECT_EQ(tidy("A\n\u202Eda\u200B"), "Ada");
  EXPECT_EQ(tidy("\xFF\xFE"), "Player12345");
  EXPECT_EQ(tidy(" \u3000\u3164 "), "Player12345") << "nobody could be seen";
  EXPECT_EQ(tidy("José 小蕨"), "José 小蕨");
  EXPECT_EQ(tidy(std::string(10000, 'x')), std::string(12, 'x'));
  EXPECT_EQ(tidy("一二三四五六七"), "一二三四五六");
  EXPECT_EQ(tidy("Z\u0338a\u0361😀"), "Za") << "what no typeface has";
}
}  // namespace
