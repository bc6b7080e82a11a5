#include <gtest/gtest.h>

#include "battle/core/BattleManager.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/run/BattleModule.h"
#include "engine/Button.h"
#include "engine/Pointer.h"
#include "engine/Text.h"
#include "framework/GameEvents.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/LevelModule.h"
#include "player/TimesModule.h"
#include "services/native/StandIn.h"
#include "tests/support/Content.h"
#include "tests/support/EditRun.h"
#include "tests/support/Game.h"

class UIChooseBuffPop;

namespace {
constexpr int PUMP = 1010203, ARROWS = 1010102, WALLS = 3010103;  // two for kinds of towers, one for the home

// Three cards on the table, long after the first level.
class Choice : public testing::Test {
 protected:
  Choice() {
    OpenTables();
    for (int level = 1; level <= 2; ++level) LevelModule::Instance().PassLevel(true, level, 1, 1, false);
    BattleModule::Instance().CreateBattleData(EBattleType::Main, 3);
    GlobalEvent::AddEvent<EGameEvent::BattleChooseBuff>(
        _life, [this](std::vector<int>& buffs) { chosen.insert(chosen.end(), buffs.begin(), buffs.end()); });
  }
  void Open(std::vector<int> cards) {
    EditRun().ListRandBuff = std::move(cards);
    UIManager::OpenPop<UIChooseBuffPop>();
    game.Run(2);
  }
  static Object* Find(std::string_view path) { return Scene::Find("UIChooseBuffPop/Content")->Find(path); }
  static void Tap(std::string_view path) { Find(path)->Get<Button>()->Click(); }

  Game game;
  std::vector<int> chosen;

 private:
  Life _life;
};

TEST_F(Choice, OneTapTakesOneCardWhateverFollows) {
  Open({PUMP, ARROWS, WALLS});
  Tap("card_1");
  Tap("card_0");
  Tap("btn_all");
  Tap("btn_refresh");
  game.Run(2);
  EXPECT_EQ(chosen, std::vector{ARROWS});
  EXPECT_FALSE(UIManager::IsOpen<UIChooseBuffPop>());
}

// They come without a warning, over towers and skills that he is about to touch.
TEST_F(Choice, WhoStillTapsInTheFightTakesNothing) {
  int ads = 0;
  Korvo::StandIn::Instance().showVideo = [&ads](const std::string&, const auto&) { ++ads; };
  EditRun().ListRandBuff = {PUMP, ARROWS, WALLS};
  UIManager::OpenPop<UIChooseBuffPop>();
  game.Run(.1f);
  for (const char* path : {"card_0", "card_1", "card_2", "btn_refresh", "btn_all"}) Pointer::Tap(*Find(path));
  game.Run(.4f);
  Pointer::Tap(*Find("card_2"));  // the last to come
  game.Run(2);
  EXPECT_EQ(chosen, std::vector<int>());
  EXPECT_EQ(EditRun().ListRandBuff, (std::vector{PUMP, ARROWS, WALLS}));
  EXPECT_EQ(ads, 0);
  EXPECT_TRUE(Pointer::Tap(*Find("card_1")));
  game.Run(2);
  EXPECT_EQ(chosen, std::vector{ARROWS});
}

TEST_F(Choice, CardsWithoutAnOfferCannotBeTaken) {
  Open({PUMP, ARROWS, WALLS});
  Tap("card_2");
  game.Run(2);
  chosen.clear();
  Open({ARROWS});
  EXPECT_FALSE(Find("card_2")->IsActive());
  Tap("card_0");
  game.Run(2);
  EXPECT_EQ(chosen, std::vector{ARROWS});
}

// The home falls in the very frame in which a card is earned.
TEST_F(Choice, NoCardsLieUnderTheEndOfABattle) {
  BattleManager::Init();
  BattleManager::Start(EBattleType::Main, 3);
  game.Run(1);
  BattleManager::BattleMode()->cards.Choose(0);
  game.Run(1);
  EXPECT_TRUE(UIManager::IsOpen<UIChooseBuffPop>());
  BattleManager::Settle(false);
  game.Run(2);
  EXPECT_FALSE(UIManager::IsOpen<UIChooseBuffPop>());
  BattleManager::Out();
}

TEST_F(Choice, ACardSaysWhomItHelpsHowAndWhen) {
  constexpr int STRAW = 1020004, CANNONS = 3010105;
  Open({ARROWS, STRAW, CANNONS});
  const auto green = [](int percent) { return fmt::format("<color=gain>{}%</color>", percent); };
  const auto read = [](std::string_view path) {
    const Object* line = Find(path);
    return line->IsActive() ? line->Get<Text>()->text : "";
  };
  EXPECT_EQ(read("card_0/root/paper/whom"), Util::GetLocalize("tower_name_1"));
  EXPECT_EQ(read("card_0/root/paper/what"), Util::GetLocalize("skill_next_speed", green(20)));
  EXPECT_EQ(read("card_1/root/paper/whom"), Util::GetLocalize("battle_every_tower"));
  EXPECT_EQ(read("card_1/root/paper/what"), Util::GetLocalize("buff_desc_1020004", green(50), green(30)));
  EXPECT_EQ(read("card_2/root/paper/whom"), "");
  EXPECT_EQ(read("card_2/root/paper/what"), Util::GetLocalize("buff_desc_3010105", green(60)));
}

// Two chests fell at once: the second choice follows on the first.
TEST_F(Choice, TheNextOneComesWhenOneIsTaken) {
  BattleManager::Init();
  BattleManager::Start(EBattleType::Main, 3);
  game.Run(1);
  BattleManager::Continue();
  for (int i = 0; i < 3; ++i) BattleManager::BattleMode()->cards.Choose(0);
  game.Run(2);
  Tap("card_0");
  game.Run(2);
  EXPECT_EQ(chosen.size(), 1u);
  ASSERT_TRUE(UIManager::IsOpen<UIChooseBuffPop>());
  TimesModule::ResetTimes(TimesModule::FREE_ALL_CARDS);
  Korvo::StandIn::Instance().showVideo = [](const std::string&, const auto& answer) { answer(true); };
  Tap("btn_all");
  game.Run(2);
  EXPECT_EQ(chosen.size(), 4u);
  ASSERT_TRUE(UIManager::IsOpen<UIChooseBuffPop>());
  Tap("card_0");
  game.Run(2);
  EXPECT_EQ(chosen.size(), 5u);
  EXPECT_FALSE(UIManager::IsOpen<UIChooseBuffPop>());
  EXPECT_NE(BattleManager::State(), EBattleState::RandBuff);
  BattleManager::Out();
}

// What an ad brings does not depend on the window that asked for it.
TEST_F(Choice, AnAdMayOutliveItsWindow) {
  std::function<void(bool)> end;
  Korvo::StandIn::Instance().showVideo = [&](const std::string&, auto answer) { end = std::move(answer); };
  BattleManager::Init();
  BattleManager::Start(EBattleType::Main, 3);
  game.Run(1);
  BattleManager::Continue();
  BattleManager::BattleMode()->cards.Choose(0);
  game.Run(2);
  Tap("btn_all");
  game.Run(Game::AD_COMES);
  UIManager::CloseWindow<UIChooseBuffPop>();
  ASSERT_TRUE(end);
  end(true);
  game.Run(1);
  EXPECT_EQ(chosen.size(), 3u);
  EXPECT_NE(BattleManager::State(), EBattleState::RandBuff);
  BattleManager::Out();
}

TEST_F(Choice, ACardTellsWhatTheNextStarOfItsKindBrings) {
  BattleData& run = EditRun();
  const auto next = [&](std::vector<int> taken) {
    run.ListChooseBuff = std::move(taken);
    Open({ARROWS});
    const std::string text = Find("card_0")->FindBelow("next")->Get<Text>()->text;
    UIManager::CloseWindow<UIChooseBuffPop>();
    return text;
  };
  const std::string great = "\n" + Util::GetLocalize("buff_desc_1030102"),
                    second = "\n" + Util::GetLocalize("buff_desc_1030104"), now = Util::GetLocalize("battle_card_now");
  EXPECT_EQ(next({}), Util::GetLocalize("battle_card_at_star", 2) + great);
  EXPECT_EQ(next({ARROWS}), now + great) << "this very card brings it";
  EXPECT_EQ(next({ARROWS, ARROWS}), Util::GetLocalize("battle_card_at_star", 4) + second);
  EXPECT_EQ(next({ARROWS, ARROWS, ARROWS}), now + second);
  EXPECT_EQ(next({ARROWS, ARROWS, ARROWS, ARROWS}), second.substr(1)) << "it has that already";
  Open({WALLS});
  EXPECT_FALSE(Find("card_0")->FindBelow("btn_next")->IsActive()) << "the home has no stars";
}
}  // namespace
