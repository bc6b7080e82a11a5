#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "balance/Model.h"
#include "balance/Play.h"
#include "balance/Sheet.h"
#include "balance/Tables.h"
#include "board/Drawing.h"
#include "engine/Json.h"
#include "tests/battle/Buildings.h"

namespace {
std::string Read(const std::string& file) {
  std::ostringstream text;
  text << std::ifstream(file).rdbuf();
  return text.str();
}

TEST(Boards, AreAsTheirBookDrawsThem) {
  const std::string book = Read("docs/boards.md");
  for (int level = 1; level <= 10; ++level) {
    SCOPED_TRACE(level);
    auto layout = FromJson<BattleMapData>(Read(fmt::format("content/layouts/level_{}.json", level)));
    ASSERT_TRUE(layout);
    EXPECT_EQ(CheckLayout(*layout, TestBuildings()), std::vector<std::string>{});
    std::string drawing = DrawLayout(*layout, TestBuildings());
    std::size_t chapter = book.find(fmt::format("\n## {} ", level));
    ASSERT_NE(chapter, std::string::npos);
    std::size_t start = book.find("```\n", chapter) + 4;
    EXPECT_EQ(book.substr(start, drawing.size()), drawing);
    EXPECT_EQ(LayoutFromDrawing(drawing, TestBuildings()), layout);
  }
}

TEST(Boards, DrawingsWithoutAWayAreRefused) {
  for (std::string_view drawing :
       {"", "O==\n  =\n###\n###", "..O\n...\n.=.\n###\n###\n", "O.\n=.\n==.\n.=.=\n.###\n.###\n"}) {
    SCOPED_TRACE(drawing);
    EXPECT_FALSE(LayoutFromDrawing(drawing, TestBuildings()));
  }
}

TEST(Balance, FillsOnlyItsCells) {
  Sheet sheet("# about\nID,Name,Num\n# first\n1,\"a, b\",5\n3,c\n");
  EXPECT_EQ(sheet.Get(1, "Name"), "a, b");
  sheet.Set(1, "Num", "6");
  sheet.Set(2, "Extra", "x");
  sheet.Set(4, "Name", "");
  EXPECT_EQ(sheet.Text(), "# about\nID,Name,Num,Extra\n# first\n1,\"a, b\",6\n2,,,x\n3,c\n");
}

TEST(Balance, TablesSayWhatTheModelSays) {
  for (const auto& [file, text] : Balance::FillTables("content/tables"))
    ADD_FAILURE() << file << " differs, run build/release/balance fill";
}

// In 100 games of a player who plays with care and is as strong as planned.
TEST(Balance, CarefulPlayersWinAsOftenAsTheyShould) {
  const struct {
    int level, wins;
  } CURVE[] = {{1, 100}, {2, 100}, {3, 99},  {4, 97},  {5, 85},  {6, 79},  {7, 80},  {8, 78}, {9, 81},
               {10, 78}, {11, 96}, {15, 85}, {20, 84}, {30, 75}, {40, 75}, {50, 74}, {60, 79}};
  for (const auto& c : CURVE) EXPECT_NEAR(100 * Balance::WinRate(c.level, {}, 100), c.wins, 8) << "level " << c.level;
}
}  // namespace
