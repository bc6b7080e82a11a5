#include "engine/Image.h"
#include "engine/RecycleList.h"
#include "engine/Text.h"
#include "player/BagModule.h"
#include "player/PlayerModule.h"
#include "player/RankingModule.h"
#include "services/native/StandIn.h"
#include "tests/ui/WindowTest.h"

class UIRanking;

namespace {
const std::string WINDOW = "UIRanking/Content/window/", PAGE = WINDOW + "page/", OWN = WINDOW + "self/selfItem/body";

// A player who is number 57 of a hundred, and first of three in the mode of heroes.
class RankingWindow : public WindowTest {
 protected:
  RankingWindow() : WindowTest(25) {
    Korvo::StandIn::Instance().userId = "me-12345";
    Hear(ELevelMode::Normal, 100, 57);
    Hear(ELevelMode::Hero, 3, 1);
  }
  static void Hear(ELevelMode mode, int count, int own) {
    RankingLists::Rows rows;
    for (int i = 1; i <= count; ++i)
      rows.push_back({i,
                      {.ID = i == own ? "me-12345" : fmt::format("{}", i),
                       .Name = fmt::format("<b>{}", i),
                       .HeadId = i == 2 ? 999 : 0,
                       .VipLevel = i - 2,
                       .TopWave = 1203,
                       .Star = 7,
                       .Towers = {{1, 3}}}});
    RankingModule::Instance().UpdateRankingData(mode, rows);
  }
  static std::string TextOf(const std::string& path) { return Scene::Find(path)->Get<Text>()->text; }
  static std::string Row(int line) { return fmt::format("{}list/Content/item_{}/body", PAGE, line); }
};

TEST_F(RankingWindow, KeepsThePlayersOwnRowInSight) {
  Open<UIRanking>();
  EXPECT_EQ(TextOf(Row(0) + "/playerName"), "<b>1");
  EXPECT_FALSE(Scene::Find(Row(0) + "/playerName")->Get<Text>()->markup);
  EXPECT_EQ(TextOf(Row(0) + "/levelProgress"), "12-3");
  EXPECT_EQ(TextOf(Row(0) + "/starCount"), "(7)");
  EXPECT_TRUE(IsSeen(Row(2) + "/rankIcon") && IsSeen(Row(3) + "/rankText"));
  EXPECT_FALSE(IsSeen(Row(0) + "/vipRoot"));
  EXPECT_EQ(TextOf(Row(1) + "/vipRoot/vipLevel"), "0");
  const auto face = [](const std::string& row) { return Scene::Find(row + "/head/avatar")->Get<Image>()->sprite; };
  EXPECT_EQ(face(Row(1)), face(Row(0))) << "nobody here knows his";
  EXPECT_EQ(TextOf(OWN + "/rankText"), "57");
  EXPECT_EQ(TextOf(OWN + "/playerName"), "Player12345") << "as he is called now";
  EXPECT_FALSE(IsSeen(PAGE + "news"));

  RecycleList& list = *Scene::Find(PAGE + "list")->Get<RecycleList>();
  const struct {
    int line;
    bool isSeen;
  } PLACES[] = {{40, true}, {56, false}, {70, true}, {99, true}};
  for (const auto& [line, isSeen] : PLACES) {
    list.ScrollTo(line);
    game.Run(.1f);
    EXPECT_EQ(IsSeen(OWN), isSeen) << line;
  }
  EXPECT_GT(Scene::Find(Row(99))->WorldPosition().y, Scene::Find(OWN)->WorldPosition().y) << "nobody stays below it";
}

TEST_F(RankingWindow, ShowsEachModeWithItsChest) {
  Open<UIRanking>();
  Tap(WINDOW + "tabRoot/tabHero");
  EXPECT_TRUE(IsSeen(Row(2)));
  EXPECT_FALSE(IsSeen(Row(3)));
  EXPECT_FALSE(IsSeen(OWN)) << "he is the first";
  const auto gems = [] { return BagModule::Instance().GetPropNum(BagModule::DIAMOND); };
  const double before = gems();
  Tap(WINDOW + "rewardIcon");
  game.Run(1);
  EXPECT_EQ(gems(), before + 100);
  UIManager::CloseWindow("RewardsShowPop");
  game.Run(1);
  EXPECT_FALSE(IsSeen(WINDOW + "rewardIcon"));
  Tap(WINDOW + "tabRoot/tabEpic");
  EXPECT_FALSE(IsSeen(Row(0)));
  EXPECT_TRUE(IsSeen(PAGE + "news")) << "there is no service";
  EXPECT_TRUE(IsSeen(OWN + "/unrankedText"));
  Tap(WINDOW + "tabRoot/tabNormal");
  EXPECT_TRUE(IsSeen(WINDOW + "rewardIcon"));
}
}  // namespace
