#include <gtest/gtest.h>

#include <glm/common.hpp>
#include <set>

#include "battle/buildings/ActorHole.h"
#include "battle/buildings/ActorHome.h"
#include "battle/buildings/ActorRoad.h"
#include "battle/buildings/BattleBuildings.h"
#include "battle/buildings/BattleStandby.h"
#include "battle/buildings/BattleStorage.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleRoot.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTower.h"
#include "config/ConstValue.h"
#include "engine/Image.h"
#include "engine/Pointer.h"
#include "engine/Random.h"
#include "framework/GameEvents.h"
#include "framework/UIManager.h"
#include "player/LevelModule.h"
#include "player/TimesModule.h"
#include "services/native/StandIn.h"
#include "start/GameManager.h"
#include "tests/support/Content.h"
#include "tests/support/EditRun.h"
#include "tests/support/Game.h"

class UIBuildingOperatePop;

namespace {
constexpr int ARCHER = 40101, FROST = 40501, CORNER = 20102;
constexpr int FREE = 68, ALSO_FREE = 67, ROAD = 57, GRASS = 8;  // cells of the first level

// The building phase of the first level, with a finger: two Archers and a Frost lie on the tray.
class Build : public testing::Test {
 protected:
  Build() {
    OpenTables();
    BattleManager::Init();
    Start();
  }
  ~Build() override { BattleManager::Out(); }

  void Start(int level = 1) {
    BattleManager::Start(EBattleType::Main, level);
    game.Run(.1f);
    UIManager::CloseWindow("UILevelPreviewWindow");
    game.Run(1);
  }
  static ActorBuilding& Offer(int slot) {
    for (ActorBuilding* building : BattleManager::Actors().buildings.All())
      if (building->StandbyIndex() == slot) return *building;
    throw std::runtime_error("nothing lies there");
  }
  static ActorBuilding* On(int cell) { return BattleManager::Buildings().GetTower(cell); }
  static glm::vec2 Screen(const ActorBuilding& building) { return BattleRoot::WorldPosToScreen(building.WorldPos()); }
  // Where the finger must be so that what it holds is on the cell.
  static glm::vec2 Below(int cell) { return BattleRoot::WorldPosToScreen(GetGridPos(cell) - glm::vec2{0, 1}); }

  void Hold(const ActorBuilding& building, glm::vec2 to, int finger = 0) {
    Pointer::Press(finger, Screen(building));
    game.Run(.1f);
    Pointer::Move(finger, to);
    game.Run(.2f);
  }
  void Drag(const ActorBuilding& building, int cell) { Drag(building, Below(cell)); }
  void Drag(const ActorBuilding& building, glm::vec2 to) {
    Hold(building, to);
    Pointer::Release(0, to);
    game.Run(.5f);
  }
  void Tap(const ActorBuilding& building) {
    Pointer::Press(0, Screen(building));
    Pointer::Release(0, Screen(building));
    game.Run(.5f);
  }

  // What the player has, by where it is: "40101 @68", "40501 tray", "20102 stored".
  static std::vector<std::string> Owned() {
    std::vector<std::string> all;
    for (const ActorBuilding* b : BattleManager::Actors().buildings.All())
      all.push_back(fmt::format("{} {}", b->CfgID(),
                                b->InStandby()   ? "tray"
                                : b->InStorage() ? "stored"
                                                 : fmt::format("@{}/{}", b->OffsetIndex(), b->RotType())));
    std::sort(all.begin(), all.end());
    return all;
  }

  Game game;
};

TEST_F(Build, AnOfferRisesAtOnceAndStandsWhereItIsPutDown) {
  std::vector<int> marked;
  GlobalEvent::AddEvent<EGameEvent::BattleShowValidState>(Life::Forever(), [&](std::span<const int> cells, bool valid) {
    marked.assign(cells.begin(), cells.end());
    if (!valid) marked.push_back(-1);
  });
  ActorBuilding& archer = Offer(0);
  const float before = archer.WorldPos().y;
  Pointer::Press(0, Screen(archer));
  game.Run(1 / 60.f);
  EXPECT_GT(archer.WorldPos().y, before);

  Pointer::Move(0, Below(FREE));
  game.Run(.2f);
  EXPECT_EQ(marked, std::vector{FREE});
  EXPECT_TRUE(archer.InStandby()) << "it is still an offer";
  Pointer::Move(0, Below(ROAD));
  game.Run(1 / 60.f);
  EXPECT_EQ(marked, (std::vector{ROAD, -1}));

  Pointer::Release(0, Below(FREE));
  EXPECT_EQ(On(FREE), &archer);
  EXPECT_EQ(Offer(0).CfgID(), ARCHER) << "the tray closes its gap";
  EXPECT_EQ(Offer(1).CfgID(), FROST);
  game.Run(.5f);
  EXPECT_EQ(archer.WorldPos(), GetGridPos(FREE));
  EXPECT_TRUE(marked.empty());
}

TEST_F(Build, WhatGoesBackToTheTrayRests) {
  ActorBuilding& archer = Offer(0);
  Hold(archer, Below(GRASS));
  EXPECT_EQ(archer.GetCurAnim(), "drag");
  Pointer::Release(0, Below(GRASS));
  game.Run(1);
  EXPECT_TRUE(archer.InStandby());
  EXPECT_EQ(archer.GetCurAnim(), "daiji");
}

TEST_F(Build, ATapFindsAPlace) {
  ActorBuilding& archer = Offer(0);
  Tap(archer);
  EXPECT_TRUE(archer.InBattle());
  Tap(archer);
  EXPECT_EQ(archer.SelectState(), EBuildingSelectState::Select);
  EXPECT_TRUE(UIManager::IsOpen<UIBuildingOperatePop>());
}

// It rises from under a finger that lies on its lower part.
TEST_F(Build, ATapMayLastOnAnyPartOfAnOffer) {
  for (float y : {40, 0, -40}) {
    BattleManager::Out();
    Start();
    const ActorBuilding& archer = Offer(0);
    const glm::vec2 at = Screen(archer) + glm::vec2{0, y};
    ASSERT_EQ(Pointer::Under(at), archer.object);
    Pointer::Press(0, at);
    game.Run(.15f);
    EXPECT_TRUE(archer.InStandby());
    Pointer::Release(0, at);
    EXPECT_TRUE(archer.InBattle()) << y;
  }
}

TEST_F(Build, ATowerTurnsOnItsCellAndShakes) {
  Drag(Offer(0), FREE);
  ActorBuilding &archer = *On(FREE), &offer = Offer(0);
  archer.Rot(), offer.Rot();
  EXPECT_EQ(On(FREE), &archer);
  EXPECT_EQ(archer.RotType(), 1);
  EXPECT_TRUE(offer.InStandby()) << "an offer has no cell to turn on";
  const float turned = archer.object->rotation;
  archer.Shake();
  game.Run(.1f);
  EXPECT_GT(std::abs(archer.object->rotation - turned), 1);
  game.Run(.5f);
  EXPECT_EQ(archer.object->rotation, turned);
}

TEST_F(Build, AHoleMovesFromWhereItWasTakenUp) {
  BattleManager::Continue();
  game.Run(.1f);
  ActorHole& hole = *BattleManager::Buildings().Holes().begin()->second;
  const float before = hole.WorldPos().x;
  const auto move = [&](float by) {
    hole.Move({by, 0});
    return hole.WorldPos().x - before;
  };
  EXPECT_NEAR(move(.1f), .1f, .001f);
  EXPECT_NEAR(move(.2f), .2f, .001f);
  hole.EndDrag();
  EXPECT_NEAR(move(.1f), .3f, .001f);
}

// What becomes of a tower that is dropped, by where.
TEST_F(Build, ADropMergesTradesOrGoesBack) {
  const struct {
    const char* what;
    int from, to;  // cells; -1, -2 ...: the first slot of the tray, the second ...
    std::vector<std::string> owned;
  } CASES[] = {
      {"onto grass far from the road", -1, GRASS, {"40101 @68/0", "40101 tray", "40501 @67/0"}},
      {"onto the road", -1, ROAD, {"40101 @68/0", "40101 tray", "40501 @67/0"}},
      {"onto its twin", -1, FREE, {"40102 @68/0", "40501 @67/0"}},
      {"from the tray onto another kind", -1, ALSO_FREE, {"40101 @67/0", "40101 @68/0", "40501 tray"}},
      {"from the board onto another kind", FREE, ALSO_FREE, {"40101 @67/0", "40101 tray", "40501 @68/0"}},
      {"from the board onto its twin on the tray", FREE, -1, {"40102 tray", "40501 @67/0"}},
      {"from the board onto the tray", ALSO_FREE, -3, {"40101 @68/0", "40101 tray", "40501 tray"}},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    BattleManager::Out();
    Start();
    Drag(Offer(0), FREE);
    Drag(Offer(1), ALSO_FREE);
    const ActorBuilding& held = c.from < 0 ? Offer(-1 - c.from) : *On(c.from);
    const glm::vec2 tray = BattleStandby::Instance().object->WorldPosition();
    const glm::vec2 slot = tray + glm::vec2{(static_cast<float>(-c.to) - 2) * 2, -.3f};
    Drag(held, c.to < 0 ? BattleRoot::WorldPosToScreen(slot) : Below(c.to));
    std::vector<std::string> towers = Owned();
    std::erase_if(towers, [](const std::string& name) { return name[0] != '4'; });
    EXPECT_EQ(towers, c.owned);
  }
}

TEST_F(Build, AMergeMovesNobodyInTheListOfStars) {
  const auto kinds = [] {
    std::vector<std::string> icons;
    for (const Object* row : Scene::Find("UIBattleWindow/Root/panel_building/tower_stars/list")->Children())
      if (row->IsActiveSelf()) icons.push_back(row->FindBelow("icon")->Get<Image>()->sprite);
    return icons;
  };
  Drag(Offer(0), FREE);
  Drag(Offer(1), ALSO_FREE);
  const std::vector<std::string> before = kinds();
  EXPECT_EQ(before.size(), 2u);
  Drag(Offer(0), FREE);
  ASSERT_EQ(On(FREE)->CfgID(), ARCHER + 1);
  EXPECT_EQ(kinds(), before);
}

TEST_F(Build, OverItsTwinATowerShowsWhatTheyWouldBecome) {
  const auto plate = [](const ActorBuilding& tower) { return tower.object->FindBelow("plate")->Get<Sprite>()->sprite; };
  Drag(Offer(0), FREE);
  const ActorBuilding &held = Offer(0), &twin = *On(FREE);
  Hold(held, Below(FREE));
  EXPECT_EQ(plate(held), "battle/plate_2");
  EXPECT_EQ(plate(twin), "battle/plate_2");
  Pointer::Move(0, Below(ALSO_FREE));
  game.Run(.2f);
  EXPECT_EQ(plate(held), "battle/plate_1");
  EXPECT_EQ(plate(twin), "battle/plate_1");
  Pointer::Release(0, Below(ALSO_FREE));
}

// Whatever happens to a finger: nothing is lost, there twice or stuck.
TEST_F(Build, NothingHappensToWhatIsHeld) {
  const struct {
    const char* what;
    std::function<void()> interrupt;
  } CASES[] = {
      {"the finger leaves the screen", [] { Pointer::Cancel(0); }},
      {"a second finger",
       [this] {
         Pointer::Press(1, {360, 700});
         game.Run(.1f);
         Pointer::Release(1, {360, 700});
         Pointer::Release(0, Below(GRASS));
       }},
      {"the game is put aside", [] { Pointer::CancelAll(); }},
  };
  const auto owned = Owned();
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    Hold(Offer(0), Below(GRASS));
    c.interrupt();
    game.Run(.5f);
    EXPECT_EQ(Owned(), owned);
    for (const ActorBuilding* building : BattleManager::Actors().buildings.All()) EXPECT_FALSE(building->IsHeld());
  }

  // A fight that begins takes what is held as put down, a battle that ends lets go of it.
  Hold(Offer(0), Below(FREE));
  BattleManager::Continue();
  ASSERT_TRUE(On(FREE));
  EXPECT_EQ(On(FREE)->SelectState(), EBuildingSelectState::None);
  Hold(*On(FREE), Below(GRASS));
  BattleManager::Out();
  Pointer::Release(0, Below(GRASS));
  Start();
  EXPECT_EQ(Owned(), owned);
}

TEST_F(Build, TheSlotOffersOthersWhileItIsTaken) {
  for (int level = 1; level <= 3; ++level) LevelModule::Instance().PassLevel(true, level, 10, 3);
  EditRun().StorageUnlock = true;
  BattleStorage& slot = *BattleStandby::Instance().storage;
  slot.Init(true);
  const ActorBuilding& frost = Offer(2);
  BattleEvent::DispatchEvent<EBattleEvent::StorageChange>(frost.InsID());
  game.Run(.5f);
  for (bool isOpen : {true, false}) {
    Tap(frost);
    const Object* bubble = slot.object->FindBelow("select_0");
    EXPECT_EQ(bubble && bubble->IsActive(), isOpen);
  }
}

// The bubbles of the slot show offers that may have been merged since.
TEST_F(Build, TheSlotKeepsItsTowerIfTheOtherOneIsGone) {
  BattleEvent::DispatchEvent<EBattleEvent::StorageChange>(Offer(2).InsID());
  const std::vector<std::string> owned = Owned();
  BattleEvent::DispatchEvent<EBattleEvent::StorageChange>(9999);
  EXPECT_EQ(Owned(), owned);
}

TEST_F(Build, TwoTapsAtOnceDoNotPutTwoOnACell) {
  const ActorBuilding &archer = Offer(0), &other = Offer(1);
  Tap(archer);
  const int cell = archer.OffsetIndex();
  for (int thumb : {0, 1}) Pointer::Press(thumb, Screen(thumb ? other : archer));
  for (int thumb : {0, 1}) Pointer::Release(thumb, Screen(thumb ? other : archer));
  game.Run(.5f);
  EXPECT_EQ(archer.OffsetIndex(), cell);
  EXPECT_TRUE(other.InBattle());
  EXPECT_NE(other.OffsetIndex(), cell);
}

TEST_F(Build, WhoeverArrivesOnACellStandsInItsMiddle) {
  Drag(Offer(0), FREE);
  const ActorBuilding& frost = Offer(1);
  const glm::vec2 tray = Screen(frost), edge = tray - glm::vec2{0, 30};
  Hold(*On(FREE), tray);
  Pointer::Press(1, edge);
  game.Run(.2f);
  Pointer::Release(1, edge);
  Pointer::Release(0, tray);
  game.Run(.5f);
  ASSERT_EQ(On(FREE), &frost);
  EXPECT_EQ(frost.WorldPos(), GetGridPos(FREE)) << "a finger lay on it as it was traded";

  ActorBuilding& archer = Offer(0);
  archer.SetDefaultIndex();
  const int cell = archer.OffsetIndex();
  BattleManager::Buildings().MergeTower(Offer(0).InsID(), archer.InsID());
  game.Run(.5f);
  EXPECT_EQ(On(cell)->WorldPos(), GetGridPos(cell)) << "its twin was still on the way";
}

// Who is faster than what moves gets the same as everybody else.
TEST_F(Build, TapsDuringAnAnimationCountOnce) {
  const std::vector<std::string> placed{"40101 @68/0", "40101 tray", "40501 tray"}, merged{"40102 @68/0", "40501 tray"};
  const glm::vec2 first = Screen(Offer(0));
  const auto tap = [](glm::vec2 at) {
    Pointer::Press(0, at);
    Pointer::Release(0, at);
  };
  const struct {
    const char* what;
    std::function<void()> act;
    std::vector<std::string> owned;
  } CASES[] = {
      {"a place that was just taken",
       [&] {
         Drag(Offer(0), FREE);
         Hold(Offer(0), Below(GRASS));
         Pointer::Release(0, Below(GRASS));
       },
       placed},
      {"what was merged is taken up before it has come to rest",
       [&] {
         Drag(Offer(0), Screen(Offer(1)));
         Pointer::Press(0, Screen(Offer(0)));
         game.Run(.05f);
         Pointer::Move(0, Below(FREE));
         game.Run(.3f);
         Pointer::Release(0, Below(FREE));
       },
       merged},
      {"an offer that is still being dealt",
       [&] {
         BattleManager::Out();
         BattleManager::Start(EBattleType::Main, 1);
         while (BattleManager::State() != EBattleState::Building) game.Run(.02f);
         tap(first);
         game.Run(1);
         Drag(Offer(0), FREE);
       },
       {"40101 @39/0", "40101 @68/0", "40501 tray"}},
      {"hints, the start, and a tap too many",
       [&] {
         Drag(Offer(0), FREE);
         const glm::vec2 start = *Pointer::PlaceOf(*Scene::Find("panel_building/btn_start"));
         for (int i = 0; i < 4; ++i) tap(start);
       },
       {"40101 @68/0"}},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    BattleManager::Out();
    Start();
    c.act();
    game.Run(1);
    std::vector<std::string> towers = Owned();
    std::erase_if(towers, [](const std::string& name) { return name[0] != '4'; });
    EXPECT_EQ(towers, c.owned);
    for (const ActorBuilding* building : BattleManager::Actors().buildings.All()) EXPECT_FALSE(building->IsHeld());
  }
}

// The skills lay there a moment ago: who still taps as the last enemy falls does not mean these buttons.
TEST_F(Build, AWaveThatEndsUnderAFingerBuysNothing) {
  BattleManager::Out();
  Start(3);
  EditRun().Coin = 100;
  for (bool isLater : {false, true}) {
    GlobalEvent::DispatchEvent<EGameEvent::BattleState>();  // the buttons come
    game.Run(isLater ? .6f : .1f);
    EXPECT_TRUE(Pointer::Tap(*Scene::Find("panel_building/btn_refresh")));
    EXPECT_EQ(EditRun().Coin < 100, isLater);
  }
}

// One after the other, and never again.
TEST_F(Build, NewKindsOfTowersIntroduceThemselves) {
  const auto introduced = [this] {
    BattleManager::Out();
    Start(4);
    int count = 0;
    for (; UIManager::IsOpen("TowerInfoPopup"); ++count) {
      UIManager::CloseWindow("TowerInfoPopup");
      game.Run(.5f);
    }
    return count;
  };
  for (int level = 1; level <= 3; ++level) LevelModule::Instance().PassLevel(true, level, 10, 3);
  BattleModule::Instance().TowerAppearWave.Clear();
  const int first = introduced();
  std::set<int> kinds;
  for (const ActorBuilding* building : BattleManager::Actors().buildings.All())
    if (building->InStandby() && building->BuildingType() == EBuildingType::Tower) kinds.insert(building->Cfg().BindID);
  EXPECT_EQ(first, static_cast<int>(kinds.size()));
  EXPECT_GT(first, 0);
  for (int kind : kinds) EXPECT_TRUE(BattleModule::Instance().TowerAppearWave.ContainsKey(kind));
}

// Cards lie there until one is taken: not by a finger that the system took away, and not by a kill.
TEST_F(Build, AChoiceWaitsForWhoIsCalledAway) {
  const auto taken = [] {
    const BattleData& run = *BattleModule::Instance().Data();
    return std::pair(run.ChooseCount, run.ListChooseBuff.size());
  };
  Drag(Offer(0), FREE);
  const auto choose = [&] {
    BattleManager::Continue();
    game.Run(1);
    BattleModule::Instance().AddExp(50);
    game.Run(3);
    return *Pointer::PlaceOf(*Scene::Find("UIChooseBuffPop/Content/card_1"));
  };
  const glm::vec2 card = choose();
  ASSERT_EQ(BattleManager::State(), EBattleState::RandBuff);
  Pointer::Press(0, card);
  game.Run(.1f);
  Pointer::CancelAll();
  GameManager::Instance().OnApplicationPause(true);
  GameManager::Instance().OnApplicationPause(false);
  Pointer::Release(0, card);
  game.Run(1);
  EXPECT_EQ(taken(), std::pair(0, std::size_t{0}));
  EXPECT_EQ(BattleManager::State(), EBattleState::RandBuff);

  Pointer::Press(0, card);
  Pointer::Release(0, card);
  game.Run(2);
  EXPECT_EQ(taken(), std::pair(1, std::size_t{1}));
  EXPECT_EQ(BattleManager::State(), EBattleState::Battle);
}

TEST_F(Build, InAFightTowersGoBackToTheirCells) {
  Drag(Offer(0), FREE);
  BattleManager::Continue();
  ActorBuilding& archer = *On(FREE);
  Drag(archer, GRASS);
  EXPECT_EQ(On(FREE), &archer);
  Drag(archer, ALSO_FREE);
  EXPECT_EQ(On(ALSO_FREE), &archer);
}

// During a fight a tap shows how far the home or a tower reaches, also one that a creature hides.
TEST_F(Build, InAFightATapLooksAtOneBuilding) {
  Drag(Offer(0), FREE);
  BattleManager::Continue();
  ActorHome& home = *BattleManager::Buildings().Home();
  Tap(home);
  EXPECT_TRUE(home.goRange->IsActive());

  ActorBuilding& archer = *On(FREE);
  BattleManager::CreateEnemy(2110, archer.WorldPos() - glm::vec2{0, .3f}, {.ID = 2110});
  game.Run(.5f);
  ASSERT_NE(Pointer::Under(Screen(archer)), archer.object);
  Tap(archer);
  EXPECT_EQ(archer.SelectState(), EBuildingSelectState::Select);
  EXPECT_FALSE(home.goRange->IsActive());
}

TEST_F(Build, WhoIsLookedAtInAFightFightsOn) {
  Drag(Offer(0), FREE);
  Drag(Offer(0), ALSO_FREE);
  BattleManager::Continue();
  const auto& archer = dynamic_cast<ActorTower&>(*On(FREE));
  const auto& other = dynamic_cast<ActorTower&>(*On(ALSO_FREE));
  for (int thumb : {0, 1}) Pointer::Press(thumb, Screen(thumb ? other : archer));
  for (int thumb : {0, 1}) Pointer::Release(thumb, Screen(thumb ? other : archer));
  game.Run(.5f);
  EXPECT_NE(archer.CanDoSkill(), other.CanDoSkill()) << "only one of them has the buttons";

  BattleModule::Instance().AddExp(50);
  game.Run(.5f);
  ASSERT_EQ(BattleManager::State(), EBattleState::RandBuff);
  EXPECT_TRUE(archer.CanDoSkill() && other.CanDoSkill());
}

TEST_F(Build, ButtonsGoWithTheirTower) {
  Drag(Offer(0), FREE);
  BattleManager::Continue();
  ActorBuilding& archer = *On(FREE);
  Tap(archer);
  ASSERT_TRUE(UIManager::IsOpen<UIBuildingOperatePop>());
  DamageData hit{.TargetID = archer.InsID()};
  archer.OnDead(hit);  // somebody toppled it
  game.Run(.5f);
  EXPECT_FALSE(On(FREE));
  EXPECT_FALSE(UIManager::IsOpen<UIBuildingOperatePop>());
}

TEST_F(Build, WhoIsInTheHandWhileACardComesIsPutDownWithTheFinger) {
  Drag(Offer(0), FREE);
  BattleManager::Continue();
  const auto& archer = dynamic_cast<ActorTower&>(*On(FREE));
  Tap(archer);
  Hold(archer, Below(ALSO_FREE));
  ASSERT_EQ(archer.SelectState(), EBuildingSelectState::Move);
  BattleModule::Instance().AddExp(50);
  game.Run(.5f);
  ASSERT_EQ(BattleManager::State(), EBattleState::RandBuff);
  Pointer::Release(0, Below(ALSO_FREE));
  game.Run(.1f);
  EXPECT_EQ(On(ALSO_FREE), &archer);
  EXPECT_TRUE(archer.CanDoSkill());
}

TEST_F(Build, ALockedTowerOpensForAnAd) {
  int asked = 0;
  std::function<void(bool)> answer;
  Korvo::StandIn::Instance().showVideo = [&](const std::string&, std::function<void(bool)> call) {
    ++asked;
    answer = std::move(call);
  };
  ActorBuilding& locked =
      *BattleManager::BattleMode()->buildings.CreateBuilding({.id = 40103, .index = FREE, .isLock = true});
  game.Run(.5f);
  Drag(locked, ALSO_FREE);
  EXPECT_EQ(On(FREE), &locked);
  Tap(locked);
  Tap(locked);
  EXPECT_EQ(asked, 1) << "not twice within two seconds";
  answer(false);
  game.Run(.05f);
  EXPECT_TRUE(locked.IsLock());
  game.Run(2);
  Tap(locked);
  answer(true);
  game.Run(.05f);
  EXPECT_FALSE(locked.IsLock());
  EXPECT_FALSE(BattleModule::Instance().Data()->MapData.buildings.back().isLock);
  Drag(locked, ALSO_FREE);
  EXPECT_EQ(On(ALSO_FREE), &locked);
}

TEST_F(Build, WhatWasDealtLockedMayBeTakenAtOnce) {
  EditRun().ListRandBuilding = {{40103, true}};
  GlobalEvent::DispatchEvent<EGameEvent::BattleRefreshRandBuilding>();
  game.Run(.5f);
  Drag(Offer(0), FREE);
  ASSERT_TRUE(On(FREE));
  EXPECT_EQ(On(FREE)->CfgID(), 40103);
}

// A bubble and the start button point to new offers, but not once they are used up.
TEST_F(Build, NewOffersArePraisedOnlyWhileThereAreSome) {
  BattleManager::Out();
  Start(3);
  for (ActorBuilding* building :
       std::vector(BattleManager::Actors().buildings.All().begin(), BattleManager::Actors().buildings.All().end()))
    if (building->InStandby()) BattleManager::Actors().buildings.Remove(*building);
  UIManager::CloseWindow("TowerInfoPopup");  // if a new kind was dealt
  game.Run(.5f);
  const Object& bubble = *Scene::Find("UIBattleWindow/Root/coin_tips");
  const int counter = ConstValue::BattleRefreshTimes;
  BattleModule::Instance().AddCoin(10 * ConstValue::BattleRefreshCost);
  EXPECT_TRUE(bubble.IsActive());
  game.Run(1);
  EXPECT_EQ(bubble.scale.x, 1);
  Pointer::Press(0, {20, 640});
  game.Run(.5f);
  EXPECT_EQ(bubble.scale.x, 0) << "he may be reaching for what it covers";
  Pointer::Release(0, {20, 640});
  while (TimesModule::GetTimes(counter) > 0) TimesModule::UseTimes(counter);
  EXPECT_FALSE(bubble.IsActive());
  EXPECT_TRUE(Pointer::Tap(*Scene::Find("panel_building/btn_start")));
  game.Run(.5f);
  EXPECT_EQ(BattleManager::State(), EBattleState::Battle);
}

// What lies on the tray goes when the wave begins. A tower gets there if it is let go of where it cannot stand, or
// merged with an offer.
TEST_F(Build, ATowerThatStoodOnTheBoardIsNotLostByOneTouch) {
  const auto start = [this] {
    EXPECT_TRUE(Pointer::Tap(*Scene::Find("panel_building/btn_start")));
    game.Run(.5f);
    return BattleManager::State() == EBattleState::Battle;
  };
  Drag(Offer(0), FREE);
  ActorBuilding& archer = *On(FREE);
  Drag(archer, GRASS);
  for (int hints = TimesModule::GetTimes(TimesModule::HINT_PLACE); hints > 0; --hints) EXPECT_FALSE(start());
  EXPECT_TRUE(archer.WasOnBoard) << "that is asked last: the next tap goes on";
  EXPECT_FALSE(start());
  Drag(Offer(0), FREE);
  Drag(*On(FREE), Screen(archer));
  EXPECT_FALSE(On(FREE)) << "one of them lies on the tray";
  EXPECT_FALSE(start());
  for (int slot : {0, 0}) BattleEvent::DispatchEvent<EBattleEvent::StorageChange>(Offer(slot).InsID());
  EXPECT_FALSE(start()) << "the first gave its place in the slot to the other";
  EXPECT_TRUE(start()) << "it was meant";
}

TEST_F(Build, ARoadPieceIsTurnedUntilItFits) {
  const auto length = [] { return BattleManager::Map().RoadPath()[0].Count(); };
  const int before = length();
  auto& piece = static_cast<ActorRoad&>(*BattleManager::BattleMode()->buildings.CreateStandbyBuilding(CORNER, -1));
  game.Run(.5f);
  Tap(piece);
  ASSERT_TRUE(UIManager::IsOpen<UIBuildingOperatePop>());
  EXPECT_TRUE(piece.InStandby()) << "not before the player is content";
  EXPECT_TRUE(piece.MoreValidResult());
  game.Run(.5f);
  EXPECT_TRUE(Pointer::Tap(*Scene::Find("UIBuildingOperatePop/mask")));
  game.Run(.1f);
  const Object& yes = *Scene::Find("UIBuildingOperatePop/ring/btn_save");
  EXPECT_GT(yes.scale.x, 1) << "who taps elsewhere sees what is asked";
  Drag(piece, GRASS);
  EXPECT_EQ(yes.scale.x, 1) << "also if he moves the piece at once";
  std::set<int> ways;
  for (int turn = 0; turn < 8; ++turn) {
    EXPECT_TRUE(piece.IsValid());
    ways.insert(piece.Trial().offsetIndex * 4 + piece.Trial().rotType);
    piece.Rot();
  }
  EXPECT_GT(ways.size(), 1u);

  piece.BackToStandby();
  game.Run(.5f);
  EXPECT_EQ(length(), before);
  Drag(piece, GRASS);  // at the upper edge, where it would not lie as it is
  EXPECT_EQ(piece.SelectState(), EBuildingSelectState::Select) << "it joins the road wherever it is let go";
  piece.BackToStandby();
  game.Run(.5f);
  Drag(piece, BattleManager::Map().RoadPath()[0].Front());
  EXPECT_EQ(piece.SelectState(), EBuildingSelectState::Select);
  piece.Save();
  EXPECT_GT(length(), before);
  UIManager::CloseWindow<UIBuildingOperatePop>();
  game.Run(.5f);
  const auto owned = Owned();
  Drag(piece, GRASS);
  EXPECT_EQ(Owned(), owned) << "it is part of the road for good";
}

TEST_F(Build, WhatPointsAtYesGoesWithIt) {
  const ActorBuilding& piece = *BattleManager::Buildings().CreateStandbyBuilding(CORNER, -1);
  game.Run(.5f);
  Tap(piece);
  const auto isShown = [] {
    const Object* hand = Scene::Find("eff_click");
    return hand && hand->IsActive();
  };
  Pointer::Tap(*Scene::Find("UIBuildingOperatePop/mask"));
  game.Run(.2f);
  EXPECT_TRUE(isShown());
  Pointer::Tap(*Scene::Find("UIBuildingOperatePop/ring/btn_save"));
  game.Run(.1f);
  EXPECT_FALSE(isShown()) << "nothing is asked there any more";
}

// One thumb selects it, the other one draws anew in the same frame.
TEST_F(Build, ARoadPieceThatIsTakenAwayLeavesNothingBehind) {
  BattleManager::Out();
  Start(3);
  std::size_t marked = 0;
  const Life test;
  GlobalEvent::AddEvent<EGameEvent::BattleShowValidState>(
      test, [&](std::span<const int> cells, bool) { marked = cells.size(); });
  const ActorBuilding& piece = *BattleManager::Buildings().CreateStandbyBuilding(CORNER, -1);
  UIManager::CloseWindow("TowerInfoPopup");  // if a new kind was dealt
  game.Run(.5f);
  const glm::vec2 at = Screen(piece);
  Pointer::Press(0, at);
  Pointer::Release(0, at);
  EXPECT_GT(marked, 0u);
  BattleModule::Instance().RefreshRandBuilding(false, false);
  EXPECT_EQ(marked, 0u);
  game.Run(.5f);
  EXPECT_FALSE(UIManager::IsOpen<UIBuildingOperatePop>());
}

TEST_F(Build, ARoadPieceThatFitsNowhereGoesToTheTray) {
  for (int cell : GetAroundIndex(BattleManager::Map().RoadPath()[0].Front(), 2))
    if (BattleManager::Map().GetGridState(cell) == GRID_EMPTY)
      BattleManager::Buildings().CreateBuilding({.id = ARCHER, .index = cell});
  BattleManager::UpdateMap();
  auto& piece = *BattleManager::Buildings().CreateStandbyBuilding(CORNER, -1);
  game.Run(.5f);
  ASSERT_FALSE(piece.CanBePlaced());
  piece.SetInStorage(true);
  Drag(piece, GRASS);
  EXPECT_TRUE(piece.InStandby());
  EXPECT_TRUE(BattleStandby::Instance().CheckInStandby(piece.WorldPos()));
}

TEST_F(Build, ASavedRunGoesOnWhicheverItIs) {
  game.Restart();
  BattleManager::Init();
  BattleManager::Recover();
  game.Run(1);
  EXPECT_EQ(BattleManager::State(), EBattleState::Building);
  BattleManager::Out();
  BattleManager::Recover();
  EXPECT_EQ(BattleManager::BattleMode(), nullptr) << "that was the only one";
}

// The game is killed at any moment of a building phase and goes on with exactly what was there.
TEST_F(Build, SurvivesAKillAtAnyMoment) {
  for (int level = 1; level <= 3; ++level) LevelModule::Instance().PassLevel(true, level, 10, 3);  // opens the slot
  for (std::uint64_t seed = 1; seed <= 40; ++seed) {
    SCOPED_TRACE(seed);
    Random dice(seed);
    BattleManager::Out();
    Start(4);
    BattleModule::Instance().AddCoin(100);
    for (int deed = dice.Int(1, 12); deed > 0; --deed) {
      std::vector<ActorBuilding*> free;
      for (ActorBuilding* building : BattleManager::Actors().buildings.All())
        if (building->InStandby() || building->InStorage() || building->BuildingType() == EBuildingType::Tower)
          free.push_back(building);
      if (free.empty()) break;
      ActorBuilding& one = *free[static_cast<std::size_t>(dice.Int(0, static_cast<int>(free.size())))];
      switch (dice.Int(0, 6)) {
        case 0: Tap(one); break;
        case 1: BattleModule::Instance().RefreshRandBuilding(true, false); break;
        case 2: BattleEvent::DispatchEvent<EBattleEvent::StorageChange>(one.InsID()); break;
        case 3: BattleModule::Instance().AdGetRandLine(); break;
        default: Drag(one, dice.Int(0, GRID_MAX)); break;
      }
      if (auto* road = dynamic_cast<ActorRoad*>(&one); road && road->IsHeld() && dice.Int(0, 2)) road->Save();
      if (!dice.Int(0, 3)) UIManager::CloseAll();
    }
    if (dice.Int(0, 2)) Hold(*BattleManager::Actors().buildings.All().back(), Below(dice.Int(0, GRID_MAX)));
    game.Run(static_cast<float>(dice.Int(1, 4)) / 60);

    const auto owned = Owned();
    const int coin = BattleModule::Instance().Data()->Coin;
    game.Restart();
    BattleManager::Init();
    Start(4);
    EXPECT_EQ(Owned(), owned);
    EXPECT_EQ(BattleModule::Instance().Data()->Coin, coin);
    if (HasFailure()) return;
  }
}
}  // namespace
