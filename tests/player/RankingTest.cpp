#include "config/Activities.h"
#include "config/Levels.h"
#include "player/LevelModule.h"
#include "player/RankingModule.h"
#include "player/RedManager.h"
#include "player/TimesModule.h"
#include "services/ranking/KVRaninSDK.h"
#include "tests/player/PlayerTest.h"

namespace {
using Korvo::KVRankingInfo;
constexpr auto NORMAL = ELevelMode::Normal, HERO = ELevelMode::Hero;

KVRankingInfo Info(const std::string& id, const std::string& text) { return {.user_id = id, .extends_info = text}; }

// Everybody from outside may write whatever he likes.
TEST(RankingRows, AreReadFromStrangers) {
  Game game;
  std::string many = "{";
  for (int i = 1; i <= 500; ++i) many += fmt::format("{}\"{}\": 5", i > 1 ? "," : "", i);
  const std::vector<KVRankingInfo> infos{
      Info("a", R"({"ID": "me", "Name": "Ann", "TopWave": 1020, "Star": 7})"),
      Info("b", R"({"Name": "Zoë\n\u202E<size=90>", "TopWave": 1020, "Star": 8, "Heroes": {"1": -3}})"),
      Info("c",
           R"({"Name": ")" + std::string(10000, 'x') + R"(", "TopWave": 1020, "Star": 7, "Towers": )" + many + "}}"),
      Info("d", "no profile"),
      Info("e", R"({"Name": 5})"),
      Info("", R"({"Name": "nobody"})"),
      Info("f", R"({"Name": ")" + std::string(1 << 17, 'x') + "\"}"),
      Info("g-12345", R"({"Name": "\u0007", "TopWave": -5, "VipLevel": -9, "Star": 2147483647})"),
  };
  const std::vector<RankingData> rows = ToRanking(infos);
  ASSERT_EQ(rows.size(), 4u);
  std::string order;
  for (const RankingData& row : rows) order += fmt::format("{}{} ", row.Rank, row.Info.ID);
  EXPECT_EQ(order, "1b 2a 3c 4g-12345 ")
      << "the wave, then the stars, then as they came; an id is not what a text says";
  EXPECT_EQ(*rows[0].Info.Heroes.Find(1), 1);
  EXPECT_EQ(rows[2].Info.Name.size(), 64u);
  EXPECT_EQ(rows[2].Info.Towers.size(), 100u);
  EXPECT_EQ(rows[3].GetProgressText(), "0-0");
  EXPECT_EQ(rows[3].Info.VipLevel, -1);
  EXPECT_EQ(rows[0].GetProgressText(), "10-20");
}

class Rankings : public PlayerTest {
 protected:
  Rankings() {
    RankingRewardConfig::SetList({{.ID = 1, .Mode = NORMAL, .Min = 1, .Max = 1, .RewardId = {2}, .RewardNum = {100}},
                                  {.ID = 2, .Mode = NORMAL, .Min = 2, .Max = 9, .RewardId = {2}, .RewardNum = {40}},
                                  {.ID = 3, .Mode = HERO, .Min = 1, .Max = 9, .RewardId = {2}, .RewardNum = {30}}});
    LevelConfig::SetList({{.ID = 1}, {.ID = 2}, {.ID = 3}, {.ID = 4}, {.ID = 10012}});
    Phone().userId = "me-12345";
  }
  static RankingModule& Module() { return RankingModule::Instance(); }
  static bool IsRed(ERedType type) { return RedManager::Instance().GetRed(type); }
  // A list of that many, one of whom is the player.
  static void Hear(ELevelMode mode, int count, int ownRank, int ownWave = 305) {
    RankingLists::Rows rows;
    for (int i = 1; i <= count; ++i)
      rows.push_back({i, {.ID = i == ownRank ? "me-12345" : fmt::format("{}", i), .TopWave = ownWave, .Star = 5}});
    Module().UpdateRankingData(mode, rows);
  }
  static std::string Own(ELevelMode mode = NORMAL) {
    const RankingData row = Module().GetPlayerRankingData(mode);
    return fmt::format("{}: {}, {}", row.Rank, row.GetProgressText(), row.Info.Star);
  }
};

TEST_F(Rankings, KeepTheBestOfThePlayer) {
  int changes = 0;
  GlobalEvent::AddEvent<EGameEvent::PlayerRankingDataChanged>(life, [&](ELevelMode, const RankingData&) { ++changes; });
  EXPECT_EQ(Own(), "-1: 0-0, 0");
  const struct {
    int level, wave, stars;
    const char* own;
    int changes;
  } RESULTS[] = {{3, 4, 1, "-1: 3-4, 1", 0},  // the first is no news
                 {3, 5, 1, "-1: 3-5, 1", 1},
                 {1, 9, 2, "-1: 3-5, 3", 2},
                 {1, 9, 1, "-1: 3-5, 3", 2}};
  for (const auto& [level, wave, stars, own, count] : RESULTS) {
    LevelModule::Instance().PassLevel(true, level, wave, stars);
    EXPECT_EQ(Own(), own);
    EXPECT_EQ(changes, count);
  }
  LevelModule::Instance().PassLevel(true, 10012, 7, 1);
  EXPECT_EQ(Own(HERO), "-1: 12-7, 1");

  Hear(NORMAL, 5, 4, 301);
  EXPECT_EQ(Own(), "4: 3-5, 3") << "the list is older than what he has reached";
  Hear(NORMAL, 5, 2, 407);
  EXPECT_EQ(Own(), "2: 4-7, 5") << "he has played on another phone";
  Hear(NORMAL, 5, 0);
  EXPECT_EQ(Module().GetPlayerRank(NORMAL), -1);
  EXPECT_EQ(Own(), "2: 4-7, 5");
}

TEST_F(Rankings, BringAGiftEachDay) {
  Hear(NORMAL, 5, 3);
  Hear(HERO, 5, 1);
  EXPECT_TRUE(Module().GetRewardState(NORMAL));
  EXPECT_FALSE(Module().GetRewardState(HERO)) << "he has not come so far";
  EXPECT_TRUE(IsRed(ERedType::RANKING) && IsRed(ERedType::RANKING_REWARD_NORMAL));
  EXPECT_FALSE(IsRed(ERedType::RANKING_REWARD_HERO));

  const Reply<bool> first = Module().ClaimReward(NORMAL);
  ExpectLog("Cannot claim reward for Normal, already claimed today");
  const Reply<bool> again = Module().ClaimReward(NORMAL);
  game.Run(.1f);
  EXPECT_TRUE(first.Value());
  EXPECT_FALSE(again.Value());
  EXPECT_EQ(Has(2), 40);
  EXPECT_FALSE(IsRed(ERedType::RANKING));

  game.Restart();
  Module();
  TimesModule::Instance();
  TimeHelper::SyncTimeStamp(TimeHelper::GetTimeStamp() + 86400);
  game.Run(3);
  EXPECT_TRUE(Module().GetRewardState(NORMAL)) << "his rank is still known";
  EXPECT_EQ(Module().GetCachedRankingData(NORMAL)->size(), 5u);
  EXPECT_TRUE(IsRed(ERedType::RANKING));
  Hear(NORMAL, 10, 10);
  EXPECT_FALSE(Module().GetRewardState(NORMAL)) << "none for this rank";
}
}  // namespace
