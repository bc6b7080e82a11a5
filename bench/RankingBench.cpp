#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "bench/Budget.h"
#include "engine/Engine.h"
#include "engine/ScrollView.h"
#include "engine/Store.h"
#include "framework/UIManager.h"
#include "player/RankingModule.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"

class UIRanking;

namespace {
// A hundred players with all their towers, in each mode. Such lists have a hundred thousand letters when they are
// stored.
TEST(Bench, ANewRankingCostsTheFrameLittle) {
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / fmt::format("hearthwall-bench-{}", getpid());
  Game game;
  OpenTables();
  ASSERT_EQ(GameStore().Open(folder), "");
  RankingData row{.Info = {.ID = "c03ccfbe-52f1-4d83-9d5a-0f6b2c88a7e1", .Name = "CaptainSock", .TopWave = 2007}};
  for (int i = 1; i < 20; ++i) row.Info.Towers[i] = 9;
  const RankingLists::Rows rows(100, row);
  RankingModule& ranking = RankingModule::Instance();
  for (ELevelMode mode : LevelModule::MODES) ranking.UpdateRankingData(mode, rows);
  game.Run(1);

  std::vector<RankingLists::Rows> next(15, rows);
  TimeBudget("new_ranking_cold", ColdMilliseconds([&] {
               next.back().front().Info.Star = static_cast<int>(next.size());
               ranking.UpdateRankingData(ELevelMode::Normal, std::move(next.back()));
               next.pop_back();
               game.Run(1 / 60.f);
             }),
             .5);
  GameStore().Close();
  std::filesystem::remove_all(folder);
}

// Each frame brings another row, with another name and another face.
TEST(Bench, ScrollingARankingOfTenThousand) {
  Game game;
  OpenTables();
  RankingLists::Rows rows;
  for (int i = 1; i <= 10000; ++i)
    rows.push_back({i,
                    {.ID = fmt::format("{}", i),
                     .Name = fmt::format("Keeper{}", i),
                     .HeadId = i % 7,
                     .FrameId = i % 4,
                     .VipLevel = i % 9,
                     .TopWave = 60000 - i,
                     .Star = 180}});
  RankingModule::Instance().UpdateRankingData(ELevelMode::Normal, std::move(rows));
  UIManager::OpenPop<UIRanking>();
  game.Run(1);
  ScrollView* list = Scene::Find("UIRanking/Content/window/page/list")->Get<ScrollView>();
  float place = 0;
  TimeBudget("scroll_ranking_cold", ColdMilliseconds([&] {
               list->SetOffset({0, place += 104});
               Engine::Frame();
               Engine::BuildDrawList();
             }),
             .3);
  EXPECT_GT(Engine::BuildDrawList().Quads().size(), 300u);
}
}  // namespace
