#include "battle/core/BattleManager.h"

#include <glm/geometric.hpp>
#include <ranges>

#include "battle/buildings/ActorHome.h"
#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/ActorWall.h"
#include "battle/flow/BattleModeDragon.h"
#include "battle/flow/BattleModeMain.h"
#include "battle/heroes/ActorHeroBase.h"
#include "battle/run/BattleModule.h"
#include "battle/run/LevelReport.h"
#include "battle/towers/ActorTowerSummonBase.h"
#include "engine/Retire.h"
#include "engine/Singleton.h"
#include "engine/Time.h"
#include "framework/CrossWindow.h"
#include "framework/GameEvents.h"
#include "framework/UIManager.h"
#include "player/ADManager.h"
#include "player/LevelModes.h"
#include "player/LevelModule.h"

class UIMainWindow;

namespace {
struct Running final : Singleton<Running> {
  bool isInit = false;
  Life life, interruption;
  std::unique_ptr<BattleModeBase> mode;
  int lastLevel = 0;
};
BattleModeBase* Mode() { return Running::Instance().mode.get(); }

}  // namespace

// ---- its life

void BattleManager::Init() {
  if (std::exchange(Running::Instance().isInit, true)) return;
  const Life& life = Running::Instance().life;
  GlobalEvent::AddEvent<EGameEvent::Update>(life, [] {
    if (Mode()) Mode()->OnUpdate();
  });
  // A fight and the countdown to it stand still while somebody calls, unless they did so before.
  GlobalEvent::AddEvent<EGameEvent::Interruption>(life, [](bool isOn) {
    Life& interruption = Running::Instance().interruption;
    if (!isOn)
      interruption.End();
    else if (TimePresses())
      GameTime::Pause(interruption, "interruption");
  });
  LevelReport::Instance();
  const auto tickets = [] {
    const BattleData* run = BattleModule::Instance().Data();
    return Mode() && run ? run->NoADCard : 0;
  };
  ADManager::SetBattleTickets({tickets, [] { return BattleModule::Instance().UseNoAd(); }});
}

void BattleManager::Start(EBattleType type, int level) {
  if (Mode()) {
    Log::Info("------has battle not over");
    return;
  }
  if (type == EBattleType::Main && level >= LevelModule::MODE) Running::Instance().lastLevel = level;
  // Who begins his first level comes from nowhere, and sees the board at once.
  if (UIManager::IsOpen<UIMainWindow>()) UIManager::Cross().Show();
  if (type == EBattleType::Dragon)
    Running::Instance().mode = std::make_unique<BattleModeDragon>();
  else
    Running::Instance().mode = std::make_unique<BattleModeMain>();
  if (!Mode()->Start(level)) return Out();
  UIManager::Cross().Hide(2);
}

void BattleManager::Recover() {
  const BattleData* run = BattleModule::Instance().Data();
  if (!run) return;
  // Afterwards the menu shows what he played, and its star boxes.
  if (run->Type == EBattleType::Main) LevelModes::Instance().SetLevelMode(LevelModule::ModeOf(run->Level));
  Start(run->Type, run->Level);
}

void BattleManager::Out() {
  if (!Mode()) return;
  Mode()->Out();
  Retire(std::move(Running::Instance().mode));
  UIManager::Cross().Show();
  UIManager::Cross().Hide(1);
}

BattleModeBase* BattleManager::BattleMode() { return Mode(); }
EBattleState BattleManager::State() { return Mode() ? Mode()->State() : EBattleState::None; }
bool BattleManager::AgainstDragon() { return Mode() && Mode()->BattleType() == EBattleType::Dragon; }
bool BattleManager::InFight() { return State() == EBattleState::Battle && GameTime::Delta() > 0; }
bool BattleManager::TimePresses() { return State() == EBattleState::Wait || State() == EBattleState::Battle; }

// ---- what the player does

void BattleManager::SetSpeed(int index) {
  if (Mode()) Mode()->SetSpeed(index);
}
int BattleManager::SpeedIndex() { return Mode() ? Mode()->SpeedIndex() : 0; }
void BattleManager::Continue() {
  if (Mode()) Mode()->Continue();
}
void BattleManager::Revive() {
  if (Mode()) Mode()->Revive();
}
void BattleManager::Settle(bool isWin) {
  if (Mode()) Mode()->Settle(isWin);
}

// ---- who and what is there

BattleActors& BattleManager::Actors() {
  static BattleActors nobody;
  return Mode() ? Mode()->actors : nobody;
}
BattleBuildings& BattleManager::Buildings() {
  static BattleBuildings none;
  return Mode() ? Mode()->buildings : none;
}
BattleBuffs& BattleManager::Buffs() {
  static BattleBuffs none;
  return Mode() ? Mode()->buffs : none;
}
ActorBase* BattleManager::Home() { return Buildings().Home(); }
ActorBase* BattleManager::GetActor(int insID) {
  const BattleActors& all = Actors();
  switch (static_cast<EActorType>(insID / INS_LEVEL)) {
    case EActorType::Hero: return all.heroes.Find(insID);
    case EActorType::Enemy: return all.enemies.Find(insID);
    case EActorType::Building: return all.buildings.Find(insID);
    case EActorType::TowerSummon: return all.summons.Find(insID);
    case EActorType::Wall: return all.walls.Find(insID);
    default: return nullptr;
  }
}
bool BattleManager::HasBoss() { return Actors().enemies.HasBoss(); }
const BattleMap& BattleManager::Map() { return Buildings().Map(); }
void BattleManager::UpdateMap(int ignore) { Buildings().UpdateMap(ignore); }
const PlayerSide& BattleManager::Player() {
  static const PlayerSide nobody(EBattleType::Main);
  return Mode() ? Mode()->player : nobody;
}
int BattleManager::CreateEnemy(int monster, glm::vec2 pos, const CreateMonsterInfo& info) {
  return Mode() ? Mode()->waves.CreateEnemy(monster, pos, info) : 0;
}

// ---- whom a hit finds

ActorBase* BattleManager::GetNearestTarget(glm::vec2 pos, float distance, int targetTypes,
                                           std::span<const EActorType> kinds) {
  const BattleActors& all = Actors();
  for (EActorType kind : kinds) {
    ActorBase *found = nullptr, *home = Home();
    switch (kind) {
      case EActorType::Enemy: found = all.enemies.Nearest(pos, distance, targetTypes); break;
      case EActorType::TowerSummon:  // only by its kind: targetTypes 0 finds none
        found = all.summons.FindNearest(pos, distance, [=](const ActorTowerSummonBase& unit) {
          return unit.Hp() > 0 && targetTypes & 1 << static_cast<int>(unit.EnemyType());
        });
        break;
      case EActorType::Wall:
        found = all.walls.FindNearest(pos, distance, [](const ActorWall& wall) { return wall.Hp() > 0; });
        break;
      case EActorType::Building:
        if (home && home->IsCanAtk() && home->Hp() >= 0 && glm::distance(home->WorldPos(), pos) <= distance)
          found = home;
        break;
      default: break;
    }
    if (found) return found;
  }
  return nullptr;
}

ActorList<ActorBase> BattleManager::GetAreaTarget(glm::vec2 pos, float radius, int targetTypes,
                                                  std::span<const EActorType> kinds,
                                                  std::span<const EBuildingType> types) {
  const BattleActors& all = Actors();
  ActorList<ActorBase> found;
  const auto near = [&](const ActorBase& actor) { return glm::distance(actor.WorldPos(), pos) < radius; };
  const auto addNear = [&](auto actors) {
    for (auto* actor : std::views::reverse(actors))
      if (near(*actor)) found.Add(*actor);
  };
  const auto wants = [&](EBuildingType type, bool usual) {
    return types.empty() ? usual : std::find(types.begin(), types.end(), type) != types.end();
  };
  for (EActorType kind : kinds) switch (kind) {
      case EActorType::Hero:
        for (ActorHeroBase* hero : all.heroes.All()) found.Add(*hero);
        break;
      case EActorType::Enemy: found.Add(all.enemies.InArea(pos, radius, targetTypes)); break;
      case EActorType::Building:
        for (ActorBuilding* building : std::views::reverse(all.buildings.All())) {
          const EBuildingType type = building->BuildingType();
          // The home counts by its whole area.
          const bool isNear = type == EBuildingType::Home ? BattleRoot::GetHomeDistance(pos) < radius : near(*building);
          if (isNear && wants(type, type == EBuildingType::Tower || type == EBuildingType::Home)) found.Add(*building);
        }
        break;
      case EActorType::TowerSummon: addNear(all.summons.All()); break;
      case EActorType::Wall: addNear(all.walls.All()); break;
      case EActorType::None: break;
    }
  return found;
}

// ---- the run

int BattleManager::TakeLastLevel() { return std::exchange(Running::Instance().lastLevel, 0); }
std::string BattleManager::GetShowWave() { return Mode() ? Mode()->GetShowWave() : ""; }
const GuideCfg* BattleManager::GuideStep() {
  return Mode() && Mode()->player.IsGuided() ? Mode()->player.GuideStep() : nullptr;
}
void BattleManager::AddBuff(int buff, int target, DamageData& hit) { Buffs().AddBuff(buff, target, &hit); }
void BattleManager::DropReward(int prop, int num, glm::vec2 screenPos, int max, bool isOnce) {
  if (Mode()) Mode()->DropReward(prop, num, screenPos, max, isOnce);
}
