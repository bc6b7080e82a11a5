#include "battle/flow/ComeAndGo.h"

#include <glm/geometric.hpp>

#include "battle/buildings/ActorBuilding.h"
#include "battle/bullets/BulletBase.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/core/PlayerSide.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/ActorDropBox.h"
#include "battle/field/ActorWall.h"
#include "battle/field/AreaBase.h"
#include "battle/field/BattleActors.h"
#include "battle/field/BattleBuffs.h"
#include "battle/heroes/ActorHeroBase.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTowerSummonBase.h"
#include "config/Heroes.h"
#include "engine/ObjectPool.h"

namespace {
constexpr int WALL = 50101;

BattleActors& All() { return BattleManager::Actors(); }
}  // namespace

// ---- who comes

void ComeAndGo::CreateHeroes() {
  constexpr int COLUMNS = 3;
  constexpr float SPACING = .7f;
  const std::vector<int> ids = BattleManager::Player().Heroes();
  const int count = static_cast<int>(ids.size()), columns = std::min(count, COLUMNS), rows = (count + 2) / COLUMNS;
  const int cell = BattleModule::Instance().Data()->MapData.heroIndex;
  const glm::vec2 anchor = cell > 0 ? GetGridPos(cell) : BattleManager::Home()->WorldPos() - glm::vec2{0, 1};
  for (int i = 0; i < count; ++i) {
    const RoleCfg* row = RoleConfig::Get(ids[static_cast<std::size_t>(i)]);
    auto* hero = row ? ObjectPool::Get<ActorHeroBase>(row->Res, BattleRoot::Instance().ActorRoot, 1, false) : nullptr;
    if (!hero) continue;
    const glm::vec2 place{static_cast<float>(i % COLUMNS) - static_cast<float>(columns - 1) / 2,
                          static_cast<float>(i / COLUMNS) - static_cast<float>(rows - 1) / 2};
    hero->Show(row->ID, All().heroes.NewID(), anchor + place * SPACING);
    All().heroes.Add(*hero);
    BattleManager::Buffs().Welcome(*hero);
  }
}

int BattleManager::CreateSummon(int monster, int parent, glm::vec2 pos, double hp) {
  const MonsterCfg* row = BattleManager::BattleMode() ? MonsterConfig::Get(monster) : nullptr;
  if (!row || (row->IfWaveClean && BattleManager::State() != EBattleState::Battle)) return 0;
  auto* unit = ObjectPool::Get<ActorTowerSummonBase>(row->Res, BattleRoot::Instance().ActorRoot,
                                                     static_cast<float>(row->Scale) * .01f, false);
  if (!unit) return 0;
  const int insID = All().summons.NewID();
  unit->Show(monster, insID, pos);
  All().summons.Add(*unit);
  unit->InitSummon(parent, hp);
  return insID;
}

ActorWall* BattleManager::CreateWall(glm::vec2 pos) {
  const BuildingCfg* row = BuildingConfig::Get(WALL);
  auto* wall = row ? ObjectPool::Get<ActorWall>(row->Res, BattleRoot::Instance().BuildingRoot) : nullptr;
  if (!wall) return nullptr;
  const int cell = GetGridIndexByPos(pos);
  wall->Show(WALL, All().walls.NewID(), GetGridRectByIndex(cell).Centre(), BattleManager::Map().GetGridByRot(cell));
  All().walls.Add(*wall);
  return wall;
}

void ComeAndGo::RaiseWalls() {
  for (const BattleWallData& data : BattleModule::Instance().Data()->Walls) {
    ActorWall* wall = BattleManager::CreateWall(GetGridPos(data.Cell));
    if (!wall) continue;
    wall->InitDataWall(data.HpMax, data.Seconds, {});
    wall->SetHp(data.Hp);
  }
}

void BattleManager::AddBullet(int bullet, glm::vec2 start, glm::vec2 dir, const DamageData& hit) {
  const BulletCfg* row = BulletConfig::Get(bullet);
  if (!row) return;
  if (auto* made = ObjectPool::Get<BulletBase>(row->Res, BattleRoot::Instance().EffectRoot,
                                               static_cast<float>(row->Size) * .01f, false))
    made->Show(bullet, start, dir, hit);
}

void BattleManager::CreateArea(std::string_view res, glm::vec2 pos, const DamageData& hit) {
  if (auto* area = ObjectPool::Get<AreaBase>(res, BattleRoot::Instance().EffectRoot, 1, false)) area->Show(pos, hit);
}

// ---- those who leave

void ComeAndGo::Remove(int insID) {
  const auto remove = [insID](auto& registry) {
    if (auto* actor = registry.Find(insID)) registry.Remove(*actor);
  };
  remove(All().enemies);
  remove(All().summons);
  remove(All().walls);
  if (!All().buildings.Find(insID)) return;
  remove(All().buildings);
  BattleManager::UpdateMap();  // its cells are free
}

template <class T>
static void HideAll() {
  std::vector<T*> all;
  BattleRoot::Instance().EffectRoot->CollectBelow(all);
  for (T* one : all) one->Hide();
}

void ComeAndGo::ClearShots() {
  HideAll<BulletBase>();
  HideAll<AreaBase>();
  HideAll<ActorDropBox>();
}

void ComeAndGo::Clear() {
  All().enemies.Clear();
  All().summons.Clear();
  All().buildings.Clear();
  All().walls.Clear();
  All().heroes.Clear();
}
