#include <gtest/gtest.h>

#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTower.h"
#include "config/ConstValue.h"
#include "config/Levels.h"
#include "engine/Layout.h"
#include "engine/Pointer.h"
#include "engine/Screen.h"
#include "engine/Template.h"
#include "engine/Text.h"
#include "engine/Time.h"
#include "framework/SettingModule.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/GuideModule.h"
#include "player/Popups.h"
#include "player/TimesModule.h"
#include "tests/support/Content.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/Game.h"
#include "tests/support/KeepTables.h"
#include "tutorial/GuideTriggers.h"

class GuideWindow;
class UIMessageBox;
class UIPausePop;

namespace {
constexpr int ARCHER = 40101, FROST = 40501;

// Level 1 as it is shipped, with its lessons or those of the test.
class Guide : public testing::Test {
 protected:
  Guide() { OpenTables(); }
  ~Guide() override { BattleManager::Out(); }

  static GuideModule& Module() { return GuideModule::Instance(); }
  void Begin() {
    Module().InitData();
    GuideTriggers::Instance().InitData();
    BattleManager::Init();
    UIManager::OpenWindow<GuideWindow>(EWindowLayer::Guide);
    BattleManager::Start(EBattleType::Main, 1);
    game.Run(2);
  }
  // One lesson of these steps, and what begins it.
  static void Teach(std::vector<GuideCfg> steps, GuideTriggerCfg trigger) {
    trigger.ID = 1;
    for (GuideCfg& step : steps) step.Group = 5;
    steps.front().TriggerId = 1;
    GuideTriggerConfig::SetList({trigger});
    GuideConfig::SetList(std::move(steps));
  }
  void Fight(int monster) {
    BattleManager::Continue();
    BattleManager::BattleMode()->waves.roads.clear();
    BattleManager::CreateEnemy(monster, GetGridPos(0), {.ID = monster, .Line = 0});
    game.Run(.2f);
  }

  void Slide(glm::vec2 from, glm::vec2 to) {
    Pointer::Press(0, from);
    game.Run(.05f);
    Pointer::Move(0, to);
    game.Run(.05f);
    Pointer::Release(0, to);
    game.Run(1);
  }
  void Tap(glm::vec2 at) { Slide(at, at); }
  void Tap(std::string_view address) { Tap(*Pointer::PlaceOf(*Scene::Find(address))); }
  // From a slot of the tray until what is dragged floats above the cell.
  void Drag(std::size_t slot, int cell) {
    glm::vec2 from{0, 0};
    for (const ActorBuilding* building : BattleManager::Actors().buildings.All())
      if (building->StandbyIndex() == static_cast<int>(slot)) from = building->WorldPos();
    const glm::vec2 start = BattleRoot::WorldPosToScreen(from),
                    end = BattleRoot::WorldPosToScreen(GetGridPos(cell) - ConstValue::BuildingDragOffset);
    Pointer::Press(0, start);
    for (int i = 1; i <= 20; ++i) {
      Pointer::Move(0, start + (end - start) * (static_cast<float>(i) / 20));
      game.Run(.02f);
    }
    game.Run(.3f);
    Pointer::Release(0, end);
    game.Run(1);
  }
  static std::vector<int> Tray() {
    std::vector<int> ids;
    for (const ActorBuilding* building : BattleManager::Actors().buildings.All())
      if (building->InStandby()) ids.push_back(building->CfgID());
    return ids;
  }

  Game game;
  KeepTables<GuideConfig, GuideTriggerConfig> keep;
};

TEST_F(Guide, LeadsThroughTheFirstWave) {
  Begin();
  ASSERT_EQ(Module().CurrGuideId(), 10201);
  Tap("UIBattleWindow/Root/top/btn_pause");
  EXPECT_FALSE(UIManager::IsOpen<UIPausePop>()) << "taps elsewhere are kept from the game";
  Drag(0, 58);
  EXPECT_EQ(Module().CurrGuideId(), 10201) << "another cell";
  EXPECT_EQ(Tray(), (std::vector{ARCHER, ARCHER, FROST})) << "the tower is back on the tray";

  Drag(1, 68);
  EXPECT_EQ(Module().CurrGuideId(), 10202) << "whoever takes its twin has the one that is meant under his finger";
  Drag(0, 68);
  EXPECT_EQ(Module().CurrGuideId(), 10203);
  EXPECT_EQ(BattleManager::Buildings().GetTower(68)->Quality(), 2);
  Drag(0, 67);
  EXPECT_EQ(Module().CurrGuideId(), 10204);
  Tap("UIBattleWindow/Root/panel_building/btn_start");
  EXPECT_EQ(BattleManager::State(), EBattleState::Battle);
  EXPECT_EQ(Module().CurrGuideId(), 10205);
  EXPECT_FALSE(Module().IsStartGuide()) << "a remark asks for nothing and keeps nobody";

  for (int second = 0; second < 60 && BattleManager::State() != EBattleState::RandBuff; ++second) game.Run(1);
  game.Run(2);
  EXPECT_EQ(BattleModule::Instance().Data()->ListRandBuff[1], GuideConfig::Get(10206)->RandBuffId);
  Tap("UIChooseBuffPop/Content/card_0");
  EXPECT_TRUE(Module().IfGuideIsComplete(102));
  EXPECT_EQ(Module().CurrGuideId(), 0);
}

TEST_F(Guide, ItsWordsComeAlongWhenThePhoneIsOpened) {
  Begin();
  const auto belowTray = [] {
    float tray = 0;
    for (const ActorBuilding* building : BattleManager::Actors().buildings.All())
      if (building->InStandby()) tray = BattleRoot::ToInterface(building->WorldPos()).y;
    return tray - Scene::Find("GuideWindow/tip")->WorldPosition().y;
  };
  const float before = belowTray(), height = Screen::Size().y;
  Screen::SetWindow({720, 1600});
  game.Run(1);
  EXPECT_GT(Screen::Size().y, height);
  EXPECT_NEAR(belowTray(), before, 1);

  Pointer::Press(0, {120, 400});
  game.Run(.1f);
  Pointer::Move(0, {300, 900});  // with a tower in his hand
  game.Run(.3f);
  Screen::SetWindow(Screen::SMALLEST);
  game.Run(.1f);
  Pointer::Release(0, {300, 700});
  game.Run(2);
  EXPECT_NEAR(belowTray(), before, 1);
  Drag(0, 68);
  EXPECT_EQ(Module().CurrGuideId(), 10202);
}

// He comes in the fifth wave; here it is the first. Wherever he is, the Comet falls into the middle.
TEST_F(Guide, TheYoungGrumbleMeetsAComet) {
  constexpr int GRUMBLE = 2150;
  auto steps = GuideConfig::GetList();
  std::erase_if(steps, [](const GuideCfg& step) { return step.Group != 1; });
  GuideConfig::SetList(std::move(steps));
  auto triggers = GuideTriggerConfig::GetList();
  for (GuideTriggerCfg& trigger : triggers)
    if (trigger.Type == EGuideTriggerType::Wave) trigger.Parameter = {101};
  GuideTriggerConfig::SetList(std::move(triggers));
  Begin();
  ASSERT_EQ(Module().CurrGuideId(), 110);
  Fight(GRUMBLE);
  EXPECT_EQ(Module().CurrGuideId(), 111);
  game.Run(1);
  EXPECT_FALSE(GameTime::IsPaused()) << "he is still far away";
  ActorEnemyBase& grumble = *BattleManager::Actors().enemies.All().front();
  grumble.SetPos(BattleManager::Map().ViewRect().Centre());
  game.Run(.5f);
  EXPECT_TRUE(GameTime::IsPaused());
  const double before = grumble.Hp();
  Tap({360, 500});  // all the words at once
  Tap({360, 500});
  ASSERT_EQ(Module().CurrGuideId(), 112);
  Tap("UIBattleWindow/Root/panel_skill/list_skill/skill_0");
  EXPECT_TRUE(Module().IfGuideIsComplete(1));
  EXPECT_FALSE(GameTime::IsPaused());
  game.Run(3);
  EXPECT_LT(grumble.Hp(), before * .8);
}

TEST_F(Guide, WhatBeginsALesson) {
  constexpr int NIBBLE = 2101, HINT = 50005;
  const struct {
    const char* what;
    GuideTriggerCfg trigger;
    bool begins;
  } CASES[] = {
      {"this wave", {.Type = EGuideTriggerType::Wave, .Parameter = {101}}, true},
      {"another wave", {.Type = EGuideTriggerType::Wave, .Parameter = {102}}, false},
      {"no use left", {.Type = EGuideTriggerType::Wave, .Parameter = {101}, .TimesID = HINT}, false},
      {"an enemy", {.Type = EGuideTriggerType::CreateMonster, .Parameter = {NIBBLE}}, true},
      {"another enemy", {.Type = EGuideTriggerType::CreateMonster, .Parameter = {2102}}, false},
      {"below half its health", {.Type = EGuideTriggerType::MonsterHpChange, .Parameter = {NIBBLE, 5001}}, true},
      {"at half its health", {.Type = EGuideTriggerType::MonsterHpChange, .Parameter = {NIBBLE, 5000}}, false},
      {"a state", {.Type = EGuideTriggerType::BattleState, .Parameter = {1, 3}}, true},
      {"a state of another level", {.Type = EGuideTriggerType::BattleState, .Parameter = {2, 3}}, false},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    game.Restart();
    Teach({{.ID = 501, .GuideType = EGuideType::Talk, .Talk = TextKey("guide_skip"), .UIName = "UIBattleWindow"}},
          c.trigger);
    Module().ClearGuideData();
    while (TimesModule::UseTimes(HINT)) {
    }
    Begin();
    Fight(NIBBLE);
    ActorEnemyBase& enemy = *BattleManager::Actors().enemies.All().front();
    if (c.trigger.Type == EGuideTriggerType::MonsterHpChange)
      enemy.OnHurt({.TargetID = enemy.InsID(), .Damage = enemy.Hp() / 2});
    game.Run(.3f);
    EXPECT_EQ(Module().IsStartGuide(), c.begins);
    BattleManager::Out();
  }
}

// The fight stands still as long as he reads.
TEST_F(Guide, TheHandShowsWhoHasReadThatATapGoesOn) {
  Teach({{.ID = 501, .GuideType = EGuideType::Talk, .Talk = TextKey("guide_skip"), .UIName = "UIBattleWindow"}},
        {.Type = EGuideTriggerType::Wave, .Parameter = {101}});
  Begin();
  const Object& hand = *Scene::Find("GuideWindow/hand");
  game.Run(3);
  EXPECT_TRUE(hand.IsActive());
  Screen::SetWindow({720, 1600});  // he opens his phone
  game.Run(3);
  EXPECT_TRUE(hand.IsActive());
  Tap({100, 20});
  EXPECT_FALSE(hand.IsActive());
  Screen::SetWindow(Screen::SMALLEST);
}

TEST_F(Guide, AKillBeginsTheLessonAnew) {
  const GuideCfg step{.GuideType = EGuideType::Talk, .Talk = TextKey("guide_skip"), .UIName = "UIBattleWindow"};
  std::vector<GuideCfg> steps{step, step};
  steps[0].ID = 501, steps[1].ID = 502;
  Teach(steps, {.Type = EGuideTriggerType::Wave, .Parameter = {101}});
  Begin();
  Tap({100, 700});
  ASSERT_EQ(Module().CurrGuideId(), 502);

  game.Restart();
  Module().InitData();
  EXPECT_EQ(Module().CurrGuideGroup(), 5);
  EXPECT_EQ(Module().CurrGuideId(), 501);
  EXPECT_FALSE(Module().IsStartGuide());
  Begin();
  EXPECT_TRUE(Module().IsStartGuide()) << "its wave is being built again";
  EXPECT_EQ(Module().CurrGuideId(), 501);
}

TEST_F(Guide, WhoIsFasterThanTheHandNeedsNone) {
  const GuideCfg step{.GuideType = EGuideType::Click, .UIName = "UIBattleWindow"};
  std::vector<GuideCfg> steps{step, step};
  steps[0].ID = 501, steps[0].ClickPath = {"Root/panel_building/btn_start"}, steps[0].Needs = {EGuideNeed::EmptyTray};
  steps[1].ID = 502, steps[1].ClickPath = {"Root/top/btn_pause"};
  Teach(steps, {.Type = EGuideTriggerType::Wave, .Parameter = {101}});
  Begin();
  EXPECT_EQ(Module().CurrGuideId(), 501);
  EXPECT_FALSE(Module().IsStartGuide()) << "nobody is sent away from a full tray";
  BattleManager::Continue();
  game.Run(1);
  EXPECT_EQ(Module().CurrGuideId(), 502);
}

TEST_F(Guide, GivesUpOnWhatIsNotThere) {
  const GuideTriggerCfg now{.Type = EGuideTriggerType::Wave, .Parameter = {101}};
  GuideCfg step{.ID = 501, .GuideType = EGuideType::Click, .UIName = "UIBattleWindow"};
  for (const char* path : {"Root/nothing", "Root/panel_skill/btn_speed"}) {  // there is none, or it is hidden
    SCOPED_TRACE(path);
    game.Restart();
    step.ClickPath = {path};
    Teach({step}, now);
    if (step.ClickPath[0] == "Root/nothing") ExpectLog("在UIBattleWindow下没找到路径为Root/nothing的物体");
    Begin();
    game.Run(6);
    EXPECT_TRUE(Module().IfGuideIsComplete(5));
    Tap("UIBattleWindow/Root/top/btn_pause");
    EXPECT_TRUE(UIManager::IsOpen<UIPausePop>()) << "the screen is free again";
    BattleManager::Out();
  }
}

TEST_F(Guide, EndsWithTheBuildingThatItIsAbout) {
  Begin();
  const Object* hand = Scene::Find("GuideWindow/hand");
  ASSERT_TRUE(hand->IsActive());
  BattleManager::Buildings().ClearStandby();
  game.Run(1);
  EXPECT_FALSE(hand->IsActive());
  Tap("UIBattleWindow/Root/top/btn_pause");
  EXPECT_TRUE(UIManager::IsOpen<UIPausePop>()) << "the screen is free again";
}

TEST_F(Guide, EndsWithItsWaveAndItsBattle) {
  Teach({{.ID = 501, .UIName = "UIBattleWindow"}}, {.Type = EGuideTriggerType::Wave, .Parameter = {101}});
  Begin();
  EXPECT_EQ(Module().CurrGuideGroup(), 5);
  BattleManager::Continue();
  for (int second = 0; second < 90 && BattleManager::BattleMode()->Wave() == 1; ++second) {
    game.Run(1);
    if (BattleManager::State() == EBattleState::RandBuff) {
      std::vector<int> none;
      GlobalEvent::DispatchEvent<EGameEvent::BattleChooseBuff>(none);
    }
  }
  game.Run(.1f);
  EXPECT_TRUE(Module().IfGuideIsComplete(5));

  BattleManager::Out();
  game.Run(.2f);
  UIManager::CloseAll();
  BattleManager::Start(EBattleType::Main, 1);
  game.Run(1);
  EXPECT_EQ(Module().CurrGuideGroup(), 5) << "who has not won the level is told again";
  BattleManager::Out();
  game.Run(.2f);
  EXPECT_EQ(Module().CurrGuideGroup(), 0);
}

TEST_F(Guide, WhoKeepsMissingMaySkip) {
  Teach({{.ID = 501, .GuideType = EGuideType::Click, .UIName = "UIBattleWindow", .ClickPath = {"Root/top/btn_pause"}}},
        {.Type = EGuideTriggerType::Wave, .Parameter = {101}});
  Begin();
  UIManager::PushPop<UIMessageBox>(1, false);
  const Object* skip = Scene::Find("GuideWindow/mask/safe/btn_skip");
  for (int miss = 0; miss < ConstValue::SkipGuideMissClickTimes; ++miss) {
    game.Run(ConstValue::SkipGuideWaitTime);
    EXPECT_FALSE(skip->IsActive());
    Slide({100, 700}, miss == 0 ? glm::vec2{100, 700} : glm::vec2{300, 700});  // who drags does not know better, either
  }
  ASSERT_TRUE(skip->IsActive());
  EXPECT_FALSE(UIManager::IsOpen<UIMessageBox>()) << "pop-ups wait for the tutorial";
  Tap("GuideWindow/mask/safe/btn_skip");
  EXPECT_TRUE(Module().IfGuideIsComplete(5));
  EXPECT_TRUE(UIManager::IsOpen<UIMessageBox>());
}

TEST_F(Guide, WaitsForWhatOpensAboveIt) {
  Begin();
  const Object* hand = Scene::Find("GuideWindow/hand");
  ASSERT_TRUE(hand->IsActive());
  UIManager::OpenPop<UIMessageBox>(MessageBoxData{.TextOk = "OK"});
  game.Run(2);
  EXPECT_FALSE(hand->IsActive());
  Tap("UIMessageBox/Content/buttons/btn_ok");
  EXPECT_FALSE(UIManager::IsOpen<UIMessageBox>());
  game.Run(1);
  EXPECT_TRUE(hand->IsActive());
  EXPECT_EQ(Module().CurrGuideId(), 10201);
}

// A few words, in every language: at most three lines, which leave the board free.
TEST_F(Guide, SaysLittle) {
  UIManager::OpenWindow<GuideWindow>(EWindowLayer::Guide);
  game.Run(.1f);
  Object* tip = Scene::Find("GuideWindow/tip");
  tip->SetActive(true);
  for (const EnumMember& language : EnumMembers<ELanguageType>()) {
    if (language.value == 0) continue;
    SettingModule::Instance().SetLanguage(static_cast<ELanguageType>(language.value));
    for (const GuideCfg& step : GuideConfig::GetList())
      for (const std::string& words : {std::string(step.Talk), std::string(step.Desc)}) {
        if (words.empty()) continue;
        tip->Find("text")->Get<Text>()->SetText(Util::GetLocalize(words));
        Layout::Rebuild(tip);
        EXPECT_LE(tip->Size().y, 150) << language.name << " " << words;
        EXPECT_LE(tip->Size().x, 690) << language.name << " " << words;
      }
  }
}

// Whoever renames something that a lesson points at learns it here.
TEST_F(Guide, AllStepsPointAtSomething) {
  for (const GuideCfg& step : GuideConfig::GetList()) {
    const Object* root = HasTemplate(step.UIName) ? FindPrototype(step.UIName) : nullptr;
    for (const std::string& path : step.ClickPath)
      EXPECT_TRUE(!root || step.UIName == "BattleRoot" || root->Find(path)) << step.ID << ": " << path;
  }
}
}  // namespace
