#include <gtest/gtest.h>

#include <cmath>
#include <map>
#include <set>

#include "battle/AutoPlayer.h"
#include "battle/buildings/ActorBuilding.h"
#include "battle/buildings/BattleShop.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleRoot.h"
#include "battle/core/BuffBase.h"
#include "battle/core/SkillBase.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/ActorDropBox.h"
#include "battle/field/ActorWall.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/heroes/ActorHeroBase.h"
#include "battle/run/BattleModule.h"
#include "config/ConstValue.h"
#include "config/Levels.h"
#include "config/Shop.h"
#include "config/Skills.h"
#include "engine/Image.h"
#include "engine/Text.h"
#include "framework/GameEvents.h"
#include "player/AutoLearn.h"
#include "player/BagModule.h"
#include "player/CollectModule.h"
#include "player/TimesModule.h"
#include "player/TowerModule.h"
#include "start/modules.h"
#include "tests/battle/PlayedRun.h"
#include "tests/support/KeepTables.h"

namespace {
using Lines = std::multiset<std::string>;
constexpr int LEVEL = 16, COMET = 13101;

void TakeNoCards() {
  while (BattleManager::State() == EBattleState::RandBuff) PlayedRun::Take({});
}

// Whoever has learned all there is plays a level, and the game is killed again and again.
class AfterAKill : public testing::Test {
 protected:
  static void Learn() {
    constexpr int RAMPART_OF_PLAYER = 103;
    CollectModule::Instance().UnlockHero(1);
    TowerModule::Instance().UnlockTower(RAMPART_OF_PLAYER);
    AutoLearn();
    BattleModule::Instance().UnlockStorage(EBattleType::Main, LEVEL);
  }

  // He builds and fights, does something meanwhile, and comes to the next wave.
  template <class F>
  void Wave(F meanwhile) {
    {
      Life player;
      ::Start(player, AutoPlay(0));
      run.game.Run(.1f);
    }
    meanwhile();
    run.EndWave();
  }

  // What everybody on the player's side can do, and what is left of what he may do.
  static Lines Strength() {
    Lines all{fmt::format("speed {}", BattleManager::SpeedIndex())};
    const auto numbers = [&](const std::string& whose, const AttributeOwner& owner) {
      for (const auto& [type, value] : owner.Attr().GetAllAttrView())
        all.insert(fmt::format("{}: {} {:.3f}", whose, static_cast<int>(type), value));
    };
    const auto add = [&](const std::string& who, const ActorBase& actor) {
      all.insert(fmt::format("{}: {} of {}, shield {}", who, actor.Hp(), actor.GetHpMax(), actor.Shield()));
      numbers(who, actor);
      for (const SkillBase* skill : actor.GetAllSkills())
        numbers(fmt::format("{}, skill {}", who, skill->ID()), *skill);
      std::string order;  // a hit passes them one after the other
      for (const auto& buff : actor.GetAllBuff()) {
        if (buff->Cfg().IsDisposable) continue;
        numbers(fmt::format("{}, {} x buff {}", who, buff->Layer(), buff->ID()), *buff);
        if (buff->TriggerType() == ETriggerType::OnHit) order += fmt::format(" {}", buff->ID());
      }
      all.insert(fmt::format("{} hits with{}", who, order));
    };
    for (const ActorHeroBase* hero : BattleManager::Actors().heroes.All())
      add(fmt::format("hero {} at {}", hero->CfgID(), GetGridIndexByPos(hero->Post())), *hero);
    for (const ActorWall* wall : BattleManager::Actors().walls.All())
      add(fmt::format("wall at {}, for {:.2f} s", GetGridIndexByPos(wall->WorldPos()), wall->SecondsLeft()), *wall);
    for (const ActorBuilding* building : BattleManager::Actors().buildings.All())
      add(fmt::format("{} at {}{}", building->CfgID(), building->OffsetIndex(),
                      building->InStandby() && building->WasOnBoard ? ", from the board" : ""),
          *building);
    constexpr int EACH_BATTLE = 4, EACH_WAVE = 5;
    for (const TimesCfg& row : TimesConfig::GetList())
      if (row.Type == EACH_BATTLE || row.Type == EACH_WAVE)
        all.insert(fmt::format("{} times {}", TimesModule::GetTimes(row.ID), row.ID));
    const BattleData& data = *BattleModule::Instance().Data();
    all.insert(fmt::format("{} kills", data.KillMonster));
    for (const auto& [kind, damage] : data.DicDamage) all.insert(fmt::format("damage of {}: {:.1f}", kind, damage));
    for (const auto& [skill, seconds] : data.ActiveSkillCD)
      if (seconds > 0) all.insert(fmt::format("{} rests {:.1f}", skill, seconds));
    return all;
  }

  // All texts and pictures, but not where they lie: much of it moves.
  static void See(const Object& object, const std::string& above, Lines& seen) {
    if (!object.IsActive() || object.alpha == 0 || object.Name() == "suggest") return;  // that is found out anew
    const std::string path = above + "/" + object.Name();
    if (const Text* text = object.Get<Text>()) seen.insert(path + ": " + text->text);
    if (const auto* picture = object.Get<PictureRenderer>()) seen.insert(path + ": " + picture->sprite);
    for (const Object* child : object.Children()) See(*child, path, seen);
  }
  Lines Look() {
    game.Run(3);  // until all has come to rest
    Lines seen = Strength();
    for (const char* root : {"BattleRoot", "UIBattleWindow"}) See(*Scene::Find(root), "", seen);
    return seen;
  }

  static std::string Changes(const Lines& before, const Lines& after) {
    std::vector<std::string> lost, found;
    std::ranges::set_difference(before, after, std::back_inserter(lost));
    std::ranges::set_difference(after, before, std::back_inserter(found));
    return fmt::format("{}{}{}", fmt::join(lost, "\n"), lost.empty() && found.empty() ? "" : "\n---- became\n",
                       fmt::join(found, "\n"));
  }

  PlayedRun run{LEVEL, Learn};
  Game& game = run.game;
};

TEST_F(AfterAKill, EverythingIsAsItWas) {
  const auto nothing = [] {};
  const struct {
    std::string_view moment;
    std::function<void()> play;
  } CASES[] = {
      {"the first offers", nothing},
      {"new ones",
       [] {
         BattleModule::Instance().AddCoin(100);
         TimesModule::UseTimes(ConstValue::BattleRefreshTimes);
         BattleModule::Instance().RefreshRandBuilding(true, false);
       }},
      {"a wave later", [&] { Wave(nothing); }},
      {"a tower in the slot, and one that was taken off the board",
       [] {
         const auto all = BattleManager::Actors().buildings.All();
         const auto isTower = [](const ActorBuilding* b) { return b->BuildingType() == EBuildingType::Tower; };
         const auto offer = std::ranges::find_if(all, [&](auto* b) { return isTower(b) && b->InStandby(); });
         BattleEvent::DispatchEvent<EBattleEvent::StorageChange>((*offer)->InsID());
         (*std::ranges::find_if(all, [&](auto* b) { return isTower(b) && b->InBattle(); }))->BackToStandby();
         BattleManager::UpdateMap();
       }},
      {"a home that rose again",
       [&] {
         Wave([&] {
           BattleManager::Home()->OnHurt({.Damage = 1e9});
           BattleManager::Revive();
           game.Run(6);  // until its rage is over
         });
       }},
      {"all cards",
       [&] {
         Wave([] {
           std::vector<int> cards;
           for (const RandBuffCfg& card : RandBuffConfig::GetList()) cards.push_back(card.ID);
           GlobalEvent::DispatchEvent<EGameEvent::BattleChooseBuff>(cards);
         });
       }},
      {"a stew for everybody, and a Ticket",
       [] {
         GlobalEvent::DispatchEvent<EGameEvent::AdWatched>(static_cast<int>(EAd::BattleBoost));
         BattleManager::DropReward(RunProp::TICKETS, 1, {0, 0}, 1, true);
       }},
      {"at another speed", [] { BattleManager::SetSpeed(1); }},
      {"heroes elsewhere",
       [&] {
         Wave([&] {
           ActorHeroBase& hero = *BattleManager::Actors().heroes.All()[0];
           hero.SetManualMoveDir({0, 1});
           game.Run(1);
           hero.SetManualMoveDir({0, 0});
         });
       }},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.moment);
    c.play();
    ASSERT_EQ(BattleManager::State(), EBattleState::Building);
    const Lines before = Look();
    run.Kill();
    EXPECT_EQ(Changes(before, Look()), "");
  }
  // A fight begins its wave anew.
  BattleManager::Continue();
  const Lines before = Strength();
  game.Run(4);
  BattleManager::Home()->GetSkill(COMET)->DoSkill();
  BattleModule::Instance().SaveCache();
  EXPECT_NE(Strength(), before);
  run.Kill();
  TakeNoCards();
  game.Run(.2f);
  EXPECT_EQ(Changes(before, Strength()), "");
}

TEST_F(AfterAKill, ARampartStillStands) {
  constexpr int RAMPART = 13103;
  const auto wall = []() -> ActorWall& { return *BattleManager::Actors().walls.All()[0]; };
  Wave([&] {
    BattleManager::Home()->GetSkill(RAMPART)->DoSkill();
    wall().SetHp(wall().Hp() - 10);
  });
  const double health = wall().Hp();
  const Lines before = Look();
  run.Kill();
  EXPECT_EQ(Changes(before, Look()), "");

  BattleManager::Continue();
  wall().SetHp(1);
  run.Kill();
  EXPECT_EQ(wall().Hp(), health);  // as the wave began
}

std::map<std::string, double> Earned() {
  const BattleData& run = *BattleModule::Instance().Data();
  double sparks = run.Exp;
  for (int card = 1; card <= run.ChooseCount; ++card) sparks += WaveExpConfig::Get(card)->ChosseCostExp;
  return {{"Sparks", std::round(sparks * 100)},
          {"Pennies", run.Coin},
          {"Coins", BagModule::Instance().GetPropNum(BagModule::COIN)},
          {"kills", run.KillMonster}};
}

// What a wave with a box brings: whoever comes falls, boxes are opened, no card is taken. The game is killed after so
// many half seconds.
std::map<std::string, double> Fight(const std::set<int>& kills) {
  constexpr int WITH_A_BOX = 4;
  PlayedRun run(LEVEL);
  const auto wave = [] { return BattleManager::BattleMode()->Wave(); };
  while (wave() < WITH_A_BOX) {
    BattleManager::Continue();
    run.EndWave();
  }
  const auto before = Earned();
  BattleManager::Continue();
  for (int step = 1; wave() == WITH_A_BOX && step < 200; ++step) {
    run.game.Run(.5f);
    for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.Hittable(0)) enemy->OnHurt({.Damage = 1e9});
    std::vector<ActorDropBox*> boxes;
    BattleRoot::Instance().EffectRoot->CollectBelow(boxes);
    for (ActorDropBox* box : boxes) box->GetReward(false);
    if (kills.contains(step)) run.Kill();
    TakeNoCards();
  }
  auto earned = Earned();
  for (auto& [what, count] : earned) count -= before.at(what);
  return earned;
}

TEST(Wave, PaysOnceHoweverOftenItBegins) {
  const auto whole = Fight({});
  for (const auto& [what, count] : whole) EXPECT_GT(count, 0) << what;
  EXPECT_EQ(Fight({3, 9, 10, 24}), whole);
  EXPECT_EQ(Fight({12, 24, 36, 48}), whole);
}

// What the wave brings again is paid only beyond what it had brought. What it does not, is paid each time.
TEST_F(AfterAKill, OnlyWhatComesAgainIsHeldBack) {
  constexpr int PIGGY_BANK = 1020010;  // a card of 15 Pennies
  const auto coin = [] { return BattleModule::Instance().Data()->Coin; };
  const auto gems = [] { return BagModule::Instance().GetPropNum(BagModule::DIAMOND); };
  const auto drop = [](int prop, int num) { BattleManager::DropReward(prop, num, {0, 0}, 1); };
  BattleManager::Continue();
  const int coins = coin();
  const double before = gems();
  drop(RunProp::PENNIES, 5);
  drop(BagModule::DIAMOND, 3);
  PlayedRun::Take({PIGGY_BANK});
  BattleManager::DropReward(BagModule::DIAMOND, 1, {0, 0}, 1, true);
  EXPECT_EQ(coin(), coins + 20);
  for (int kill = 0; kill < 2; ++kill) {
    run.Kill();
    drop(RunProp::PENNIES, 4);
    drop(BagModule::DIAMOND, 3);
    EXPECT_EQ(coin(), coins + 20);
    EXPECT_EQ(gems(), before + 4);
  }
  drop(RunProp::PENNIES, 4);
  drop(BagModule::DIAMOND, 2);
  EXPECT_EQ(coin(), coins + 23);
  EXPECT_EQ(gems(), before + 6);
}

TEST_F(AfterAKill, TheSameCardsLieThere) {
  BattleManager::Continue();
  BattleManager::DropReward(RunProp::CHOICE, 1, {0, 0}, 1);
  const std::vector<int> cards = BattleModule::Instance().Data()->ListRandBuff;
  ASSERT_EQ(cards.size(), 3u);
  run.Kill();
  EXPECT_EQ(BattleManager::State(), EBattleState::RandBuff);
  EXPECT_EQ(BattleModule::Instance().Data()->ListRandBuff, cards);

  const KeepTables<RandBuffConfig> keep;  // an update takes one of them out of the game
  std::vector<RandBuffCfg> others = RandBuffConfig::GetList();
  std::erase_if(others, [&](const RandBuffCfg& card) { return card.ID == cards[1]; });
  RandBuffConfig::SetList(others);
  run.Kill();
  EXPECT_EQ(BattleManager::State(), EBattleState::RandBuff);
  const std::vector<int>& left = BattleModule::Instance().Data()->ListRandBuff;
  EXPECT_EQ(left.size(), 3u);
  EXPECT_EQ(std::ranges::count(left, cards[1]), 0);
}

// He was asked whether he goes on for Gems. The battle is lost then, but not what it pays.
TEST_F(AfterAKill, ALostBattlePays) {
  BattleManager::Continue();
  Wave([] {});
  Wave([] {});
  BattleManager::Continue();
  const double before = BagModule::Instance().GetPropNum(BagModule::COIN);
  DamageData hit{.TargetID = BattleManager::Home()->InsID()};
  BattleManager::Home()->OnDead(hit);
  run.game.Run(3);
  ASSERT_EQ(BattleManager::State(), EBattleState::HomeDead);
  run.game.Restart();
  StartPlayerModules();
  EXPECT_FALSE(BattleModule::Instance().Data());
  EXPECT_GT(BagModule::Instance().GetPropNum(BagModule::COIN), before);

  BattleManager::Init();
  BattleManager::Start(EBattleType::Main, LEVEL);
  BattleManager::Settle(false);
  run.game.Restart();
  StartPlayerModules();
  EXPECT_FALSE(BattleModule::Instance().Data()) << "nobody is asked whether he goes on with what he saw the end of";
}

// He was promised three of them.
TEST_F(AfterAKill, AChoiceOfDefenceStaysOneHoweverOftenItIsDrawn) {
  constexpr int DEFENCE = 1;
  BattleManager::Continue();
  BattleManager::DropReward(RunProp::DEFENCE_CHOICE, 1, {0, 0}, 1);
  run.Kill();
  for (int draw = 0; draw < 3; ++draw) {
    const std::vector<int> cards = BattleModule::Instance().Data()->ListRandBuff;
    ASSERT_EQ(cards.size(), 3u);
    for (int id : cards) EXPECT_EQ(RandBuffConfig::Get(id)->UseType, DEFENCE) << "draw " << draw;
    TimesModule::ResetTimes(TimesModule::FREE_CARDS);
    BattleShop::OtherCards();
    EXPECT_NE(BattleModule::Instance().Data()->ListRandBuff, cards);
  }
}
}  // namespace
