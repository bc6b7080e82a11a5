#include <unistd.h>

#include "config/Activities.h"
#include "config/Levels.h"
#include "engine/Json.h"
#include "player/LevelModule.h"
#include "player/PlayerModule.h"
#include "player/RankingModule.h"
#include "services/ranking/KVRaninSDK.h"
#include "tests/player/PlayerTest.h"
#include "tests/support/RankingServer.h"

namespace {
constexpr auto NORMAL = ELevelMode::Normal;

// What the service says of a request.
struct Received {
  std::string path, ranking_id, user_id, user_geo, extends_info, refused;
  std::vector<int> score;
  bool is_overwrite = false;
  FIELDS(path, ranking_id, user_id, user_geo, extends_info, refused, score, is_overwrite)
};

// Twenty others, and a player who has won the first wave of the first level, which is not told to anybody.
class RankedPlayer : public PlayerTest {
 protected:
  RankedPlayer() {
    LevelConfig::SetList({{.ID = 1}, {.ID = 2}, {.ID = 3}, {.ID = 4}, {.ID = 5}});
    RankingRewardConfig::SetList({{.ID = 1, .Mode = NORMAL, .Min = 1, .Max = 50, .RewardId = {2}, .RewardNum = {100}}});
    Begin();
    Say("players 20");
    LevelModule::Instance().UpdateLevelWave(1, 1);
  }
  void Begin() {
    Phone().userId = "me-12345";
    Phone().language = "de-AT";
    Korvo::KVRaninSDK::Instance().Connect(server.url, server.authority);
    Module();
  }
  static RankingModule& Module() { return RankingModule::Instance(); }
  void Say(const std::string& command) { EXPECT_EQ(server.Say(command), "ok") << command; }

  // Frames go by faster than answers come.
  bool Wait(const std::function<bool()>& isSo) {
    for (int i = 0; i < 10'000; ++i) {
      if (isSo()) return true;
      game.Run(1 / 60.f);
      usleep(1000);
    }
    return false;
  }
  std::vector<Received> Heard() {
    const auto all = FromJson<std::vector<Received>>(server.Say("received"));
    EXPECT_TRUE(all);
    return all.value_or(std::vector<Received>());
  }
  // Opens the list as a window does.
  RankingModule::List Look() {
    struct Window {
      static Task<> Open(RankingModule::List* list) { *list = co_await Module().GetRankingData(NORMAL); }
    };
    RankingModule::List list;
    Start(life, Window::Open(&list));
    EXPECT_TRUE(Wait([&] { return list != nullptr; }));
    return list;
  }

  RankingServer server;
};

TEST_F(RankedPlayer, RisesWithABetterResult) {
  EXPECT_EQ(Look()->size(), 20u);
  EXPECT_EQ(Module().GetPlayerRank(NORMAL), -1);
  EXPECT_EQ(Heard().size(), 1u) << "the first result is only kept";

  TimeHelper::SyncTimeStamp(TimeHelper::GetTimeStamp() - 5400);  // half past ten
  PlayerModule::Instance().ChangeName("Zoë");
  LevelModule::Instance().PassLevel(true, 5, 12, 3);
  EXPECT_EQ(Look()->size(), 21u) << "his result goes first, and the list is fetched anew";
  const int rank = Module().GetPlayerRank(NORMAL);
  EXPECT_GT(rank, 1);
  EXPECT_EQ(Module().GetPlayerRankingData(NORMAL).Rank, rank);
  EXPECT_TRUE(Module().GetRewardState(NORMAL));

  const std::vector<Received> heard = Heard();
  ASSERT_EQ(heard.size(), 2u);
  EXPECT_EQ(heard[0].refused, "");
  EXPECT_EQ(heard[0].path, "/v1/r/commit");
  EXPECT_EQ(heard[0].ranking_id, "solo.global.norm.dungeon");
  EXPECT_EQ(heard[0].user_id, "me-12345");
  EXPECT_EQ(heard[0].user_geo, "AT");
  EXPECT_EQ(heard[0].score, (std::vector{512, 3, 13})) << "so many whole hours are left of this day";
  EXPECT_TRUE(heard[0].is_overwrite);
  EXPECT_EQ(heard[0].extends_info, R"(
{
    "ID" : "me-12345",
    "Name" : "Zo\u00EB",
    "HeadId" : 0,
    "FrameId" : 0,
    "VipLevel" : -1,
    "TopWave"  : 512,
    "Star"     : 3,
    "Heroes"   : {
    },
    "Skills"   : [
    ],
    "Towers"   : {
        "1" : 1
    }
})");
  Look();
  EXPECT_TRUE(Heard().empty()) << "the list is good for five minutes";
}

TEST_F(RankedPlayer, KeepsWhatHeHasWhateverFails) {
  LevelModule::Instance().PassLevel(true, 4, 12, 3);
  const RankingModule::List list = Look();
  const int rank = Module().GetPlayerRank(NORMAL);
  ASSERT_GT(rank, 0);
  for (const char* fault : {"status 500", "status 302", "half", "noise 1000", "cut", "empty"}) {
    SCOPED_TRACE(fault);
    const bool isAnswer = std::string_view(fault) == "empty";
    Say(std::string("fetch ") + fault);
    if (!isAnswer) ExpectLog("Fetch ranking data failed, mode: Normal");
    TimeHelper::SyncTimeStamp(TimeHelper::GetTimeStamp() + 300);
    EXPECT_EQ(Look(), list);
    EXPECT_EQ(Module().IsReached(NORMAL), isAnswer);
    EXPECT_EQ(Module().GetPlayerRank(NORMAL), rank);
    EXPECT_TRUE(Module().GetRewardState(NORMAL));
  }
  Say("fetch borrowed me-12345");
  TimeHelper::SyncTimeStamp(TimeHelper::GetTimeStamp() + 300);
  Look();
  EXPECT_EQ(Module().GetPlayerRank(NORMAL), rank) << "nobody else is he";
}

TEST_F(RankedPlayer, BringsHisBestResultOnceAfterAWeekWithoutService) {
  Korvo::KVRaninSDK::Instance().Connect({});
  for (int level : {2, 3, 1}) LevelModule::Instance().PassLevel(true, level, 10, 1);
  game.Run(1);
  TimeHelper::SyncTimeStamp(TimeHelper::GetTimeStamp() + 7 * 86400);
  game.Restart();
  Say("commit status 500");
  ExpectLog("Ranking data upload failed for Normal");
  Begin();
  std::vector<Received> heard;
  EXPECT_TRUE(Wait([&] {
    for (const Received& one : Heard()) heard.push_back(one);
    game.Run(1);
    return heard.size() == 2;
  })) << "it goes up by itself, and again if it has not arrived";
  for (const Received& one : heard) EXPECT_EQ(one.score.at(0), 310);
  Look();
  game.Run(700);
  EXPECT_EQ(Heard().size(), 1u) << "of which that was the list";
}
}  // namespace
