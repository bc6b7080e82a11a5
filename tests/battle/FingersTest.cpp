#include <gtest/gtest.h>

#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <optional>

#include "battle/buildings/BattleBuildings.h"
#include "battle/core/BattleRoot.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTower.h"
#include "engine/Pointer.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "framework/UIManager.h"
#include "tests/battle/Onlooker.h"
#include "tests/battle/PlayedRun.h"

class TowerInfoPopup;
class TowerStarInfoPopup;
class UIBuildingOperatePop;
class UIChooseBuffPop;
class UIMonsterPreviewPop;

namespace {
auto Buildings() { return BattleManager::Actors().buildings.All(); }

// What the player has: towers by kind, in those of the first quality, and road pieces.
std::map<int, int> Worth() {
  std::map<int, int> all;
  for (const ActorBuilding* b : Buildings()) {
    const int kind = b->BuildingType() == EBuildingType::Tower ? int{b->Cfg().BindID} : b->CfgID();
    all[kind] += 1 << std::max(b->Cfg().Quality - 1, 0);
  }
  return all;
}

// Three fingers without a plan, all over a run.
class Fingers {
 public:
  Fingers(int level, std::uint64_t seed) : run(level), _dice(seed) {}

  void Gesture() {
    const int finger = _dice.Int(0, 2);
    Pointer::Press(finger, Spot());
    if (!_dice.Int(0, 4)) Pointer::Press(2, Spot());
    for (int way = _dice.Int(0, 4); way > 0; --way) {
      Wait(_dice.Int(1, 8));
      Pointer::Move(finger, Spot());
    }
    Wait(_dice.Int(0, 20));
    if (!_dice.Int(0, 6)) Pointer::Cancel(finger);
    Pointer::Release(finger, Pointer::Get(finger).at);
    Pointer::Release(2, Pointer::Get(2).at);
    Wait(_dice.Int(0, 20));
    Answer();
  }
  // Whoever is still asked for something answers, and all comes to rest.
  void Rest() {
    Answer();
    Wait(30);
    for (int tries = 0; tries < 3 && UIManager::IsOpen<UIBuildingOperatePop>(); ++tries) {
      Pointer::Tap(*Scene::Find("UIBuildingOperatePop/ring/btn_cancel"));
      Wait(30);
      Answer();
    }
    Wait(90);
    Answer();
  }
  // He goes on while they fight.
  void Fight(Onlooker::Aims& aims) {
    constexpr int GESTURES = 30, SPARKS = 50;
    BattleManager::Continue();
    BattleManager::Home()->SetHp(1e12, 1e12);
    _onlooker.emplace(aims);
    for (int gesture = 0; gesture < GESTURES; ++gesture) {
      if (gesture == GESTURES / 2) BattleModule::Instance().AddExp(SPARKS);  // for a card
      Gesture();
    }
    _onlooker.reset();
    Rest();
    for (int more = 0; more < 9 && BattleManager::State() != EBattleState::Building; ++more) {
      run.EndWave();
      Answer();
    }
    ASSERT_EQ(BattleManager::State(), EBattleState::Building);
  }

  PlayedRun run;

 private:
  static void Answer() {
    UIManager::CloseWindow<TowerInfoPopup>();
    UIManager::CloseWindow<TowerStarInfoPopup>();
    UIManager::CloseWindow<UIMonsterPreviewPop>();
    if (BattleManager::State() != EBattleState::RandBuff) return;
    PlayedRun::Take({});
    UIManager::CloseWindow<UIChooseBuffPop>();
  }
  void Wait(int frames) {
    while (frames-- > 0) {
      run.game.Run(GameTime::FRAME);
      if (_onlooker) _onlooker->Look();
    }
  }
  // Somebody who stands or lies there, a button around him, or anywhere but on the buttons of the window.
  glm::vec2 Spot() {
    const Object* ring = Scene::Find("UIBuildingOperatePop/ring");
    const auto all = Buildings();
    const ActorBuilding& b = *all[static_cast<std::size_t>(_dice.Int(0, static_cast<int>(all.size())))];
    std::optional<glm::vec2> at = BattleRoot::WorldPosToScreen(b.WorldPos() - glm::vec2{0, _dice.Int(0, 2)});
    if (!_dice.Int(0, 4)) at = {_dice.Float(0, 720), _dice.Float(0, 1280)};
    if (ring && ring->IsActive() && _dice.Int(0, 2))
      at = Pointer::PlaceOf(*ring->Children()[static_cast<std::size_t>(_dice.Int(0, 4))]);
    return glm::clamp(at.value_or(glm::vec2{0, 0}), {0, 190}, {720, 1050});
  }

  Random _dice;
  std::optional<Onlooker> _onlooker;
};

// At rest everybody is in one place, where he is seen, and the board knows it.
void CheckBoard() {
  std::map<int, int> towers;
  for (const ActorBuilding* b : Buildings()) {
    SCOPED_TRACE(fmt::format("{} on cell {}, slot {}", b->CfgID(), b->OffsetIndex(), b->StandbyIndex()));
    EXPECT_EQ(b->InBattle() + b->InStandby() + b->InStorage(), 1);
    EXPECT_FALSE(b->IsHeld()) << "there is no finger any more";
    if (!b->InBattle()) continue;
    EXPECT_LT(glm::distance(b->WorldPos(), b->Place().Centre()), .02f) << "it is seen elsewhere";
    if (b->BuildingType() != EBuildingType::Tower) continue;
    for (int cell : b->Place().cells) EXPECT_EQ(towers[cell]++, 0) << "another tower stands there, too";
  }
  const auto states = [] {
    std::vector<int> all;
    for (int cell = 0; cell < GRID_MAX; ++cell) all.push_back(BattleManager::Map().GetGridState(cell));
    return all;
  };
  const auto known = states();
  BattleManager::UpdateMap();
  EXPECT_EQ(known, states());
}

TEST(Fingers, LeaveEverythingInItsPlace) {
  constexpr int KINDS = 18, ROAD = 20102, GESTURES = 40, LEVEL = 14;
  const int seed = Onlooker::Seed();
  Onlooker::Aims aims;
  for (int kind = 1; kind <= KINDS; ++kind) {
    SCOPED_TRACE(fmt::format("seed {}, towers {}", seed, kind));
    Fingers fingers(LEVEL, static_cast<std::uint64_t>(seed * KINDS + kind));
    BattleBuildings& buildings = BattleManager::Buildings();
    for (int wave = 0; wave < 2; ++wave) {
      for (int i = 0; i < 4; ++i) buildings.CreateStandbyBuilding(40001 + kind * 100, -1);
      buildings.CreateStandbyBuilding(ROAD, -1);
      const auto owned = Worth();
      for (int gesture = 0; gesture < GESTURES; ++gesture) {
        fingers.Gesture();
        ASSERT_EQ(Worth(), owned) << gesture;
      }
      fingers.Rest();
      CheckBoard();
      fingers.run.Kill();
      EXPECT_EQ(Worth(), owned);
      CheckBoard();
      fingers.Fight(aims);
      fingers.Rest();
      CheckBoard();
      if (HasFailure()) return;
    }
  }
  Onlooker::Judge(aims);
}
}  // namespace
