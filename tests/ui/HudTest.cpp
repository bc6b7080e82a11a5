#include <gtest/gtest.h>

#include "battle/buildings/ActorHome.h"
#include "battle/buildings/BattleView.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/flow/ComeAndGo.h"
#include "battle/heroes/ActorHeroBase.h"
#include "battle/run/BattleModule.h"
#include "engine/Pointer.h"
#include "engine/ProgressBar.h"
#include "engine/Screen.h"
#include "engine/Template.h"
#include "engine/Text.h"
#include "framework/GameEvents.h"
#include "framework/TimeHelper.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/CollectModule.h"
#include "player/PurchaseModule.h"
#include "tests/battle/Fight.h"
#include "tests/support/Content.h"
#include "ui/battle/ActorSpeechBubble.h"
#include "ui/battle/BattleFloatView.h"
#include "ui/battle/BattlePanelBuildingView.h"
#include "ui/battle/BattlePanelSkillView.h"
#include "ui/battle/HUDView.h"

class UIBattleWindow;

namespace {
class Hud : public testing::Test {
 protected:
  Hud() { fight.Run(.1f); }

  // What of a kind is shown.
  template <class T>
  static std::vector<T*> Shown(std::string_view group) {
    std::vector<T*> all;
    for (Object* one : Scene::Find("UIBattleWindow/Root/hud")->Find(group)->Children())
      if (T* found = one->Get<T>(); found && one->IsActiveSelf()) all.push_back(found);
    return all;
  }
  static std::size_t Kept(std::string_view group) {
    return Scene::Find("UIBattleWindow/Root/hud")->Find(group)->Children().size();
  }
  static const CrowdBars& Crowd() { return *Scene::Find("UIBattleWindow/Root/hud/enemy_bars")->Get<CrowdBars>(); }
  // All bars that are shown, those of a crowd first.
  struct Bar {
    std::string_view kind, text;
    float health, behind;
  };
  static std::vector<Bar> Bars() {
    std::vector<Bar> all;
    for (const CrowdBars::Bar& bar : Crowd().All())
      if (bar.isSeen) all.push_back({"CrowdBars", "", bar.health.Health(), bar.health.Behind()});
    for (const ActorBar* bar : Shown<ActorBar>("bars")) {
      const Text* text = bar->object->GetBelow<Text>();
      all.push_back({bar->Class().name, text ? std::string_view(text->text) : "", bar->Share(ActorBar::HEALTH),
                     bar->Share(ActorBar::BEHIND)});
    }
    return all;
  }

  Fight fight;
};

TEST_F(Hud, ABarComesWithTheFirstHitAndShowsWhatItTook) {
  EXPECT_TRUE(Bars().empty());
  fight.Hit(400);
  fight.Run(.1f);
  ASSERT_EQ(Bars().size(), 1u);
  EXPECT_FLOAT_EQ(Bars()[0].health, .6f);
  EXPECT_FLOAT_EQ(Bars()[0].behind, 1);
  fight.Run(1);
  EXPECT_LT(Bars()[0].behind, .9f);
  EXPECT_GT(Bars()[0].behind, .6f);
  fight.Run(2);
  EXPECT_EQ(Bars()[0].behind, 0);
}

// Actors come out of a pool: nobody gets the bar of who was there before him.
TEST_F(Hud, ABarEndsWithTheLifeItBelongsTo) {
  ActorBase* before = fight.enemy;
  fight.Hit(400);
  fight.Run(.1f);
  BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(fight.enemy->InsID());
  ActorEnemyBase* next = fight.AddEnemy({2, -3});
  ASSERT_EQ(next, before);
  fight.Run(.1f);
  EXPECT_TRUE(Bars().empty());

  next->OnHurt({.Damage = 100});
  fight.Run(.1f);
  ASSERT_EQ(Bars().size(), 1u);
  EXPECT_FLOAT_EQ(Bars()[0].health, .9f);
  EXPECT_EQ(Crowd().All().size(), 1u);
}

TEST_F(Hud, UnitsHaveBarsOfTheirOwn) {
  constexpr int PAWN = 70400;
  ActorBase* pawn = BattleManager::GetActor(BattleManager::CreateSummon(PAWN, BattleManager::Home()->InsID(), {2, -3}));
  ASSERT_TRUE(pawn);
  pawn->OnHurt({.Damage = pawn->Hp() * .4});
  fight.Run(.05f);
  const auto bars = Scene::Find("UIBattleWindow/Root/hud/unit_bars")->Get<CrowdBars>()->All();
  ASSERT_EQ(bars.size(), 1u);
  EXPECT_TRUE(bars[0].isSeen);
  EXPECT_NEAR(bars[0].health.Health(), .6f, .01f);
  EXPECT_TRUE(Bars().empty()) << "and none of an enemy";
}

// How many bars lie behind one another, and how much is left of the open one.
TEST_F(Hud, EverybodyHasTheBarThatFitsHim) {
  const auto form = [&](double health) {
    return fight.Row(MonsterCfg{.Res = "test_enemy", .HP = health, .Type = EEnemyType::Ground});
  };
  const std::vector<int> forms{form(500), form(300), form(200)};
  const struct {
    MonsterCfg row;
    int box;
    std::string_view bar, text;
    double damage;
    float open;
  } CASES[] = {
      {{.Quality = EEnemyQuality::Boss, .HP = 2500}, -1, "BossBarView", "x3", 100, .88f},
      {{.Quality = EEnemyQuality::Boss, .HP = 2500}, -1, "BossBarView", "x1", 2000, .6f},
      {{.HP = 1000}, -1, "ChangeBarView", "x3", 250, .5f},
      {{.HP = 1000}, -1, "ChangeBarView", "x2", 500, 1},
      {{.HP = 1000}, 1, "BoxBarView", "900", 100, 0},
      {{.HP = 1000, .Type = EEnemyType::Fly}, -1, "CrowdBars", "", 400, .6f},
  };
  for (auto test : CASES) {
    SCOPED_TRACE(fmt::format("{} {}", test.bar, test.text));
    test.row.Res = "test_enemy";
    if (test.text.starts_with("x")) test.row.ChangeOrder.assign(forms.begin(), forms.end());
    const int id = fight.Row(test.row);
    const glm::vec2 at{2, -3};
    ActorEnemyBase* enemy =
        BattleManager::BattleMode()->waves.CreateEnemy(id, at, std::array{at}, {.ID = id, .BoxType = test.box});
    enemy->OnHurt({.Damage = test.damage});
    fight.Run(.1f);
    ASSERT_EQ(Bars().size(), 1u);
    EXPECT_EQ(Bars()[0].kind, test.bar);
    EXPECT_EQ(Bars()[0].text, test.text);
    EXPECT_NEAR(Bars()[0].health, test.open, .001f);
    BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(enemy->InsID());
    fight.Run(.1f);
  }
}

TEST_F(Hud, TheHomesBarLiesAlongItsWall) {
  ActorHome& home = *BattleManager::Buildings().Home();
  home.OnHurt({.Damage = 10});
  for (const float turn : {0.f, -90.f}) {
    home.object->rotation = turn;
    fight.Run(.1f);
    ASSERT_EQ(Shown<ActorBar>("bars").size(), 1u);
    const Object& bar = *Shown<ActorBar>("bars").front()->object;
    const glm::vec2 way = bar.WorldPosition() - BattleRoot::ToInterface(home.WorldPos());
    EXPECT_EQ(std::abs(way.x) > std::abs(way.y), turn != 0);
    EXPECT_EQ(bar.rotation, turn);
    EXPECT_EQ(bar.rotation + bar.Find("heart")->rotation, 0) << "it stays upright";
  }
}

// A game that was killed in the fight goes on with it before the window is there, and so does the shield of a home.
TEST_F(Hud, WhoWasThereBeforeTheWindowIsNotMissed) {
  UIManager::CloseWindow("UIBattleWindow");
  fight.Run(.5f);
  constexpr int GRUMBLE = 2110;
  fight.Meet(GRUMBLE);
  BattleManager::Buildings().Home()->AddShield(50);
  UIManager::OpenWindow<UIBattleWindow>(EWindowLayer::Base);
  fight.Run(.6f);
  ASSERT_EQ(Bars().size(), 1u);
  EXPECT_EQ(Bars()[0].kind, "HpHomeBarView");
  const Object* band = Scene::Find("UIBattleWindow/Root/hud/boss_comes");
  EXPECT_TRUE(band->IsActiveSelf());
  EXPECT_EQ(band->Find("word/name")->Get<Text>()->text, Util::GetLocalize("monster_name_2110"));
  EXPECT_TRUE(Scene::Find("UIBattleWindow/Root/new_monsters/new_monster")->IsActiveSelf());
}

// Crumb falls apart into a half that has his name and his picture.
TEST_F(Hud, WhoFallsApartIsNewOnce) {
  constexpr int CRUMB = 2402, HALF = 2452;
  fight.Meet(CRUMB);
  fight.Meet(HALF);
  fight.Run(.1f);
  const Object& first = *Scene::Find("UIBattleWindow/Root/new_monsters/new_monster");
  EXPECT_TRUE(first.IsActiveSelf());
  EXPECT_FALSE(Scene::Find("UIBattleWindow/Root/new_monsters/new_monster_1")->IsActiveSelf());
}

// A boss may be taller than what is seen of the board.
TEST_F(Hud, ABossHasHisBarBelowThePanels) {
  constexpr float PANELS = 120;
  const int boss = fight.Row({.Quality = EEnemyQuality::Boss, .Res = "test_enemy", .HP = 2500});
  const glm::vec2 top = BattleRoot::ScreenToWorldPos(Screen::Size() - glm::vec2{Screen::Size().x / 2, 0});
  BattleManager::BattleMode()->waves.CreateEnemy(boss, top, std::array{top}, {.ID = boss})->OnHurt({.Damage = 100});
  fight.Run(.1f);
  ASSERT_EQ(Shown<ActorBar>("bars").size(), 1u);
  const glm::vec2 bar = UIManager::UICamera().ToScreen(Shown<ActorBar>("bars").front()->object->WorldPosition());
  EXPECT_LT(bar.y, Screen::Size().y - PANELS);
  EXPECT_GT(bar.y, Screen::Size().y - 2 * PANELS);
}

// Again and again, each at his own pace. The lower one's bubble lies above the other's, also once they have passed.
TEST_F(Hud, WhoSpeaksGoesOnUntilHeFalls) {
  const int chatty = fight.Row(MonsterCfg{.Res = "test_enemy", .HP = 1000, .Speech = {"speech_toast", "speech_late"}});
  std::vector<ActorEnemyBase*> two;
  for (const glm::vec2 at : {glm::vec2{2, -3}, glm::vec2{-2, 1}})
    two.push_back(BattleManager::BattleMode()->waves.CreateEnemy(chatty, at, std::array{at}, {.ID = chatty}));
  for (ActorEnemyBase* enemy : two) BattleEvent::DispatchEvent<EBattleEvent::CreateMonster>(*enemy, true);
  int bubbles = 0, together = 0;
  std::size_t before = 0;
  for (int tick = 0; tick < 1200; ++tick) {
    if (tick == 600) {
      two[0]->SetPos({-2, 1});
      two[1]->SetPos({2, -3});
    }
    fight.Run(.05f);
    const auto speaking = Shown<ActorSpeechBubble>("bubbles");
    if (speaking.size() > before) ++bubbles;
    before = speaking.size();
    if (speaking.size() < 2 || tick == 600) continue;
    ++together;
    EXPECT_GT(speaking[0]->object->position.y, speaking[1]->object->position.y) << tick;
  }
  EXPECT_GT(bubbles, 12);
  EXPECT_GT(together, 0);
  two[0]->OnHurt({.Damage = 5000});
  two[1]->OnHurt({.Damage = 5000});
  fight.Run(2);
  for (int tick = 0; tick < 100; ++tick, fight.Run(.05f)) EXPECT_TRUE(Shown<ActorSpeechBubble>("bubbles").empty());
}

// A hundredth of a Spark may be missing.
TEST_F(Hud, TheBarLooksFullOnlyWhenItBringsACard) {
  const auto* bar = Scene::Find("UIBattleWindow/Root/top/exp_progress")->Get<ProgressBar>();
  BattleModule& module = BattleModule::Instance();
  module.AddExp(1);
  module.AddExp(1 / module.ExpProgress() - 1.01f);
  fight.Run(.5f);
  ASSERT_GT(module.ExpProgress(), .99f);
  EXPECT_LT(bar->value, .98f);
}

// Whoever else stands there would seem to say it.
TEST_F(Hud, NobodySpeaksUnderWater) {
  const int chatty = fight.Row(MonsterCfg{.Res = "test_enemy", .HP = 1000, .Speech = {"speech_toast", "speech_late"}});
  const glm::vec2 at{2, -3};
  ActorEnemyBase* diver = BattleManager::BattleMode()->waves.CreateEnemy(chatty, at, std::array{at}, {.ID = chatty});
  BattleEvent::DispatchEvent<EBattleEvent::CreateMonster>(*diver, true);
  const auto speaks = [] { return !Shown<ActorSpeechBubble>("bubbles").empty(); };
  const auto waitsToSpeak = [&] {
    for (int tick = 0; tick < 200 && !speaks(); ++tick) fight.Run(.05f);
    return speaks();
  };
  ASSERT_TRUE(waitsToSpeak());
  const Object* bubble = Shown<ActorSpeechBubble>("bubbles").front()->object;
  const glm::vec2 before = bubble->WorldPosition();
  Life away;
  diver->GoAway(away);
  fight.Run(.1f);
  diver->SetPos({-2, 0});
  fight.Run(.1f);
  EXPECT_EQ(bubble->WorldPosition(), before);
  fight.Run(1.5f);
  EXPECT_FALSE(waitsToSpeak());
  away.End();
  EXPECT_TRUE(waitsToSpeak());
}

// Somebody walks down along the right edge, where the signs of who is new lie.
TEST_F(Hud, ABubbleMakesWayForTheSignsWithoutAJump) {
  fight.enemy->SetPos(BattleRoot::ScreenToWorldPos({Screen::Size().x - 40, Screen::Size().y - 200}));
  ActorSpeechBubble* bubble =
      Instantiate("ActorSpeechBubble", Scene::Find("UIBattleWindow/Root/hud/bubbles"))->Get<ActorSpeechBubble>();
  bubble->Show(*fight.enemy, "Just one crumb!", 60);
  const Object* box = bubble->object->Find("box");
  fight.Run(.5f);
  const auto right = [&] { return box->ToWorld(box->Size() * (glm::vec2{1, 0} - box->pivot)).x; };
  const float beside = Scene::Find("UIBattleWindow/Root/new_monsters/new_monster")->WorldPosition().x - 44;
  float last = right();
  EXPECT_LE(last, beside);
  for (int step = 0; step < 100; ++step) {
    fight.enemy->SetPos(fight.enemy->WorldPos() - glm::vec2{0, .08f});
    bubble->OnLateFrame();
    EXPECT_NEAR(right(), last, 10) << step;
    last = right();
  }
  EXPECT_GT(last, beside + 40);
}

// Two of them in one moment: neither takes the band from the other.
TEST_F(Hud, EachBossIsWarnedOf) {
  const Object* band = Scene::Find("UIBattleWindow/Root/hud/boss_comes");
  constexpr int GRUMBLE = 2110, FINN = 2206;
  for (int boss : {GRUMBLE, FINN}) GlobalEvent::DispatchEvent<EGameEvent::BattleBossWarn>(boss);
  for (int boss : {GRUMBLE, FINN}) {
    fight.Run(.5f);
    EXPECT_EQ(band->Find("word/name")->Get<Text>()->text,
              Util::GetLocalize(MonsterInfoConfig::Get(MonsterConfig::Get(boss)->MonsterInfoId)->Name));
    EXPECT_TRUE(band->IsActiveSelf());
    fight.Run(3);
  }
  EXPECT_FALSE(band->IsActiveSelf());
}

// It belongs to the finger that began on free ground: neither a button nor another finger moves anybody, and no hero
// walks on when it is gone.
TEST_F(Hud, TheStickLeadsTheHeroesUntilItsFingerIsLifted) {
  Object& stick = *Scene::Find("panel_skill/joystick");
  EXPECT_FALSE(stick.IsActive());  // nobody to lead
  CollectModule::Instance().UnlockHero(1);
  ComeAndGo::CreateHeroes();
  const ActorHeroBase* hero = BattleManager::Actors().heroes.All().front();
  Scene::Find("panel_skill")->Get<BattlePanelSkillView>()->Show(true);
  EXPECT_TRUE(Scene::Find("panel_skill/guide_move")->IsActive());
  const auto dir = [&] {
    fight.Run(.05f);
    return hero->ManualMoveDir();
  };
  constexpr glm::vec2 GROUND{360, 420}, NONE{0, 0};
  const glm::vec2 button = *Pointer::PlaceOf(*Scene::Find("panel_skill/btn_speed"));

  Pointer::Press(0, button);
  dir();
  Pointer::Move(0, GROUND);
  EXPECT_EQ(dir(), NONE);
  Pointer::Cancel(0);
  dir();

  Pointer::Press(0, GROUND);
  dir();
  Pointer::Move(0, GROUND + glm::vec2{15, 0});
  EXPECT_EQ(dir(), NONE);
  Pointer::Move(0, GROUND + glm::vec2{0, 300});
  EXPECT_EQ(dir(), glm::vec2(0, 1));
  EXPECT_FALSE(Scene::Find("panel_skill/guide_move")->IsActive());
  EXPECT_TRUE(BattleModule::Instance().JoystickGuided.Get());
  Pointer::Press(1, GROUND + glm::vec2{100, 0});
  dir();
  Pointer::Move(1, GROUND + glm::vec2{200, 0});
  EXPECT_EQ(dir(), glm::vec2(0, 1));
  Pointer::Release(0, Pointer::Get(0).at);
  EXPECT_EQ(dir(), NONE);
  Pointer::Release(1, Pointer::Get(1).at);
  dir();

  Pointer::Press(0, GROUND);
  dir();
  Pointer::Move(0, GROUND + glm::vec2{-90, 0});
  EXPECT_EQ(dir(), glm::vec2(-1, 0));
  fight.Run(20);
  EXPECT_LT(glm::length(dir()), .01f);
  EXPECT_TRUE(BattleView::Seen().Contains(hero->WorldPos())) << "he stays in the picture";
  Pointer::Move(0, GROUND + glm::vec2{90, 0});
  EXPECT_EQ(dir(), glm::vec2(1, 0));
  BattleManager::BattleMode()->SetState(EBattleState::RandBuff);  // a card is to be chosen
  EXPECT_EQ(dir(), NONE);
  Pointer::CancelAll();
}

TEST_F(Hud, WhoIsLedToTheEdgeStaysThere) {
  CollectModule::Instance().UnlockHero(1);
  ComeAndGo::CreateHeroes();
  const ActorHeroBase* hero = BattleManager::Actors().heroes.All().front();
  Scene::Find("panel_skill")->Get<BattlePanelSkillView>()->Show(true);
  fight.Run(.05f);
  Pointer::Press(0, {360, 420});
  fight.Run(.05f);
  Pointer::Move(0, {160, 420});
  fight.Run(6);
  for (int frame = 0; frame < 20; ++frame) {
    fight.enemy->SetPos(hero->WorldPos() + glm::vec2{2.6f, 0});  // he would walk a little to reach it
    fight.Run(1.f / 60);
    EXPECT_EQ(hero->MoveState(), EMoveState::ManualMove) << frame;
  }
  Pointer::CancelAll();
}

TEST(HeroHint, HidesNeitherTheHomeNorWhatIsBuilt) {
  Game game;
  OpenTables();
  BattleManager::Init();
  CollectModule::Instance().UnlockHero(1);
  const auto placeOf = [](std::string_view part) {
    const Object& picture = *Scene::Find("panel_skill/guide_move")->Find(part);
    return Rect::Around(picture.WorldPosition(), picture.Size());
  };
  const struct {
    EBattleType type;
    int level;
  } CASES[] = {{EBattleType::Main, 12}, {EBattleType::Main, 20}, {EBattleType::Main, 35}, {EBattleType::Dragon, 1}};
  for (const glm::vec2 window : {Screen::SMALLEST, glm::vec2{1080, 2400}})
    for (const auto& c : CASES) {
      SCOPED_TRACE(fmt::format("level {} at {} x {}", c.level, window.x, window.y));
      Screen::SetWindow(window);
      BattleManager::Start(c.type, c.level);
      game.Run(3);
      if (c.type == EBattleType::Main) BattleManager::Continue();
      game.Run(1);
      Rect hint = placeOf("ground");
      hint.Add(placeOf("trail"));
      const auto isHidden = [&](const Rect& cells) {
        const glm::vec2 min = BattleRoot::ToInterface(cells.min), max = BattleRoot::ToInterface(cells.max);
        return min.x < hint.max.x && max.x > hint.min.x && min.y < hint.max.y && max.y > hint.min.y;
      };
      for (int cell = 0; cell < GRID_MAX; ++cell)
        if (BattleManager::Map().GetGridState(cell) > GRID_EMPTY) EXPECT_FALSE(isHidden(GetGridRectByIndex(cell)));
      BattleManager::Out();
      game.Run(1);
    }
  Screen::SetWindow(Screen::SMALLEST);
}

TEST_F(Hud, WhoLeadsNoHeroIsToldHowToUntilHeDoes) {
  CollectModule::Instance().UnlockHero(1);
  ComeAndGo::CreateHeroes();
  const Object& hint = *Scene::Find("panel_skill/guide_move");
  const auto seenAfterACard = [&] {
    BattleManager::BattleMode()->SetState(EBattleState::RandBuff);
    BattleManager::BattleMode()->SetState(EBattleState::Battle);
    return hint.IsActive();
  };
  EXPECT_TRUE(seenAfterACard());
  fight.Run(20);
  EXPECT_TRUE(seenAfterACard());
  const Joystick& stick = *Scene::Find("panel_skill/joystick")->Get<Joystick>();
  stick.moveDir({0, 0});  // a finger that hardly moved
  EXPECT_FALSE(seenAfterACard());
  GlobalEvent::DispatchEvent<EGameEvent::BattleOver>();
  EXPECT_TRUE(seenAfterACard());
  stick.moveDir({0, 1});
  GlobalEvent::DispatchEvent<EGameEvent::BattleOver>();
  EXPECT_FALSE(seenAfterACard());
}

TEST_F(Hud, WhoHoldsASkillReadsWhatItDoesAndCastsNothing) {
  const auto isReading = [] { return UIManager::IsOpen("UITipsPop"); };
  const auto isCooling = [] { return Scene::Find("panel_skill/list_skill/skill_0/cd")->IsActive(); };
  const glm::vec2 skill = *Pointer::PlaceOf(*Scene::Find("panel_skill/list_skill/skill_0"));
  const auto isMarked = [] { return BattleRoot::Instance().skillRange->IsActive(); };
  EXPECT_FALSE(isMarked());
  Pointer::Press(0, skill);
  fight.Run(.1f);
  EXPECT_TRUE(isMarked()) << "where it would fall";
  fight.Run(1.5f);
  EXPECT_TRUE(isReading());
  Pointer::Release(0, skill);
  UIManager::CloseWindow("UITipsPop");
  fight.Run(.5f);
  EXPECT_FALSE(isCooling());

  // It slides off and rests elsewhere.
  Pointer::Press(0, skill);
  fight.Run(.5f);
  Pointer::Move(0, {360, 800});
  fight.Run(2);
  EXPECT_FALSE(isReading());
  Pointer::Release(0, {360, 800});
  fight.Run(.1f);
  EXPECT_FALSE(isMarked());
  EXPECT_FALSE(isCooling());

  // The wave ends under his finger.
  Pointer::Press(0, skill);
  fight.Run(.5f);
  Scene::Find("panel_skill")->SetActive(false);
  fight.Run(2);
  EXPECT_FALSE(isReading());
  Pointer::Release(0, skill);
  Scene::Find("panel_skill")->SetActive(true);
  fight.Run(.1f);

  Pointer::Press(0, skill);
  fight.Run(1.3f);
  Pointer::Release(0, skill);
  fight.Run(1);
  EXPECT_FALSE(isReading());
  EXPECT_TRUE(isCooling());
}

TEST_F(Hud, WhoPaidForNoAdsSeesNoSignOfOneAtTheRoad) {
  Scene::Find("panel_building")->Get<BattlePanelBuildingView>()->Show();
  const auto hasSign = [] { return Scene::Find("panel_building/btn_get_line/ad")->IsActiveSelf(); };
  EXPECT_TRUE(hasSign());
  const int days[]{static_cast<int>(EShopGainType::NoAdInDay)}, three[]{3};
  PurchaseModule::Instance().AddGain(days, three);
  EXPECT_FALSE(hasSign());
  TimeHelper::SyncTimeStamp(TimeHelper::GetZeroTimeStamp() + 3 * TimeHelper::DAY);
  GlobalEvent::DispatchEvent<EGameEvent::DayChange>();
  EXPECT_TRUE(hasSign()) << "he looks at it in the morning";
}

TEST_F(Hud, CountsDownToAFightThatStartsByItself) {
  const Object& time = *Scene::Find("UIBattleWindow/Root/time");
  EXPECT_FALSE(time.IsActive());
  for (const auto& [seconds, text] :
       {std::pair<int, std::string>{10, "10"}, {1, "1"}, {0, Util::GetLocalize("battle_start")}}) {
    GlobalEvent::DispatchEvent<EGameEvent::BattleDelayStart>(seconds);
    fight.Run(.5f);
    EXPECT_TRUE(time.IsActive());
    EXPECT_EQ(time.GetBelow<Text>()->text, text);
    fight.Run(.6f);
    EXPECT_FALSE(time.IsActive());
  }
}

TEST_F(Hud, NumbersAreCappedAndUsedAgain) {
  const auto hit = [] {
    GlobalEvent::DispatchEvent<EGameEvent::BattleFloat>("-2", EDamageType::Normal, glm::vec2(300, 600));
  };
  for (int i = 0; i < 200; ++i) hit();
  EXPECT_EQ(Shown<BattleFloatView>("floats").size(), static_cast<std::size_t>(HUDView::MOST_FLOATS));
  fight.Run(.4f);
  EXPECT_TRUE(Shown<BattleFloatView>("floats").empty());
  hit();
  EXPECT_EQ(Kept("floats"), static_cast<std::size_t>(HUDView::MOST_FLOATS));
}

TEST_F(Hud, WhatIsEarnedCountsAtOnceAndNothingFliesIntoTheNextBattle) {
  fight.Run(2.5f);  // those of the wave have arrived
  const int before = BattleModule::Instance().Data()->Coin;
  const auto shown = [] { return std::stoi(Scene::Find("UIBattleWindow/Root/top/coin")->GetBelow<Text>()->text); };
  BattleManager::DropReward(RunProp::PENNIES, 34, {300, 600}, 10);
  EXPECT_EQ(BattleModule::Instance().Data()->Coin, before + 34);
  EXPECT_EQ(shown(), before) << "until they arrive";
  const auto flying = [] {
    const auto& all = UIManager::Layer(EWindowLayer::Base)->Children();
    return std::count_if(all.begin(), all.end(), [](const Object* one) { return one->Name() == "DropFlyView"; });
  };
  EXPECT_EQ(flying(), 10);
  fight.Run(2.1f);
  EXPECT_EQ(flying(), 0);
  fight.Run(.5f);
  EXPECT_EQ(shown(), before + 34);
  BattleManager::DropReward(RunProp::PENNIES, 1, {300, 600}, 10);
  EXPECT_EQ(flying(), 1);
  BattleManager::Out();
  EXPECT_EQ(flying(), 0);
}
}  // namespace
