#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "balance/Dragon.h"
#include "balance/Model.h"
#include "balance/Play.h"
#include "balance/Sheet.h"
#include "balance/Tables.h"
#include "board/Drawing.h"
#include "config/Levels.h"
#include "config/Progress.h"
#include "config/Towers.h"
#include "engine/Json.h"
#include "pack/TableRows.h"
#include "tests/battle/Buildings.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"
#include "tests/support/KeepTables.h"

namespace {
std::string Read(const std::string& file) {
  std::ostringstream text;
  text << std::ifstream(file).rdbuf();
  return text.str();
}

TEST(Boards, AreAsTheirBookDrawsThem) {
  const std::string book = Read("docs/boards.md");
  std::vector<std::pair<std::string, std::string>> boards;  // with their titles
  for (int level = 1; level <= Balance::LEVELS; ++level)
    boards.emplace_back(fmt::format("level_{}", level), fmt::format("\n## {} ", level));
  for (int level = 1; level <= Balance::DRAGONS; ++level)
    boards.emplace_back(fmt::format("dragon_{}", level), fmt::format("\n## Coil {} ", level));
  for (const auto& [name, title] : boards) {
    SCOPED_TRACE(name);
    auto layout = FromJson<BattleMapData>(Read(fmt::format("content/layouts/{}.json", name)));
    ASSERT_TRUE(layout);
    EXPECT_EQ(CheckLayout(*layout, TestBuildings()), std::vector<std::string>{});
    std::string drawing = DrawLayout(*layout, TestBuildings());
    std::size_t chapter = book.find(title);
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

// It fills their levels, and says when each is offered nearly for sure.
TEST(Balance, TheModelKnowsTheTowersOfTheTables) {
  const Game game;
  OpenTables();
  for (int kind = 1; kind <= Balance::KINDS; ++kind) {
    SCOPED_TRACE(kind);
    const TowerInfoCfg* row = TowerInfoConfig::Get(kind);
    ASSERT_TRUE(row);
    const Balance::MainAttribute main = Balance::MainOf(kind);
    int value = 0;
    for (std::size_t i = 0; i < row->AttrTypes.size(); ++i)
      if (EnumName(row->AttrTypes[i]) == main.name) value = row->AttrValues[i];
    EXPECT_EQ(value, main.value);
    const UnLockCfg* unlock = UnLockConfig::Get(row->Unlock);
    ASSERT_TRUE(unlock);
    EXPECT_EQ(unlock->UnlockType == EUnlockType::PassLevel ? unlock->Condition : 0, Balance::OpensAfter(kind));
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

TEST(Balance, KnowsTheTowersAndEnemiesOfTheTables) {
  KeepTables<TowerInfoConfig, MonsterConfig, UnLockConfig> keep;
  Packer packer("content", "", "");
  TableRows rows(packer);
  auto read = [&](TableBase& table, const std::string& file) {
    table.Rows().type->resize(table.Rows().value, 0);
    rows.Read(table, "tables/" + file);
    rows.Finish(table);
  };
  read(TowerInfoConfig::Instance(), "TowerInfo.csv");
  read(MonsterConfig::Instance(), "Monster.csv");
  read(UnLockConfig::Instance(), "UnLock.csv");

  auto valueOf = [](int kind, std::string_view name) {
    const TowerInfoCfg& tower = *TowerInfoConfig::Get(kind);
    for (std::size_t i = 0; i < tower.AttrTypes.size(); ++i)
      if (EnumName(tower.AttrTypes[i]) == name) return tower.AttrValues[i];
    return 0;
  };
  for (int kind = 1; kind <= Balance::KINDS; ++kind) {
    SCOPED_TRACE(kind);
    ASSERT_TRUE(TowerInfoConfig::Get(kind));
    EXPECT_EQ(valueOf(kind, Balance::MainOf(kind).name), Balance::MainOf(kind).value);
    EXPECT_EQ(UnLockConfig::Get(TowerInfoConfig::Get(kind)->Unlock)->Condition, Balance::OpensAfter(kind));
  }
  for (const Balance::Kind& kind : Balance::Kinds()) {
    SCOPED_TRACE(kind.id);
    EXPECT_EQ(valueOf(kind.id, "Atk"), kind.attack);
    EXPECT_NEAR(valueOf(kind.id, "AtkRange"), 100 * kind.range, 0.1);
  }
  // One enemy of each size, as the first chapter has them.
  for (auto [id, size] : {std::pair{2103, Balance::Tiny},
                          {2101, Balance::Small},
                          {2105, Balance::Fast},
                          {2104, Balance::Fly},
                          {2102, Balance::Sturdy},
                          {2109, Balance::Elite},
                          {2110, Balance::Boss}}) {
    SCOPED_TRACE(id);
    const Balance::SizeInfo& info = Balance::InfoOf(size);
    const MonsterCfg* enemy = MonsterConfig::Get(id);
    ASSERT_TRUE(enemy);
    EXPECT_NEAR(enemy->HP, Balance::POINT * info.points, 0.1);
    EXPECT_NEAR(enemy->Speed, 100 * info.speed, 0.1);
    EXPECT_EQ(enemy->Atk, info.attack);
  }
}

// In 100 coarse games of a player who plays with care and is as strong as planned.
TEST(Balance, CarefulPlayersWinAsOftenAsTheyShould) {
  const struct {
    int level, wins;
  } CURVE[] = {{1, 100}, {2, 100}, {5, 85},  {10, 78}, {11, 96}, {15, 85},
               {20, 84}, {30, 75}, {40, 75}, {50, 74}, {60, 79}};
  for (const auto& c : CURVE) EXPECT_NEAR(100 * Balance::WinRate(c.level, {}, 100), c.wins, 8) << "level " << c.level;
}
}  // namespace
