#include "battle/field/BattleActors.h"

#include <glm/geometric.hpp>
#include <ranges>

#include "battle/buildings/ActorHome.h"
#include "battle/buildings/BattleBuildings.h"
#include "battle/bullets/BulletBase.h"
#include "battle/core/BattleRoot.h"
#include "battle/core/PlayerSide.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/ActorDropBox.h"
#include "battle/field/ActorWall.h"
#include "battle/field/AreaBase.h"
#include "battle/field/BattleBuffs.h"
#include "battle/heroes/ActorHeroBase.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTower.h"
#include "battle/towers/ActorTowerSummonBase.h"
#include "config/Heroes.h"
#include "engine/ObjectPool.h"

namespace {
constexpr int WALL = 50101;
constexpr float SAME_SPOT = .001f;

// The nearest of those who fit, the first among equals.
template <class T, class F>
T* Nearest(std::span<T* const> actors, glm::vec2 pos, float least, float most, F fits) {
  T* nearest = nullptr;
  for (T* actor : actors) {
    const float distance = glm::distance(actor->WorldPos(), pos);
    if (distance <= least || distance >= most || !fits(*actor)) continue;
    nearest = actor;
    most = distance;
  }
  return nearest;
}
}  // namespace

ActorBase* BattleActors::GetActor(int insID) const {
  switch (static_cast<EActorType>(insID / INS_LEVEL)) {
    case EActorType::Hero: return heroes.Find(insID);
    case EActorType::Enemy: return enemies.Find(insID);
    case EActorType::Building: return buildings.Find(insID);
    case EActorType::TowerSummon: return summons.Find(insID);
    case EActorType::Wall: return walls.Find(insID);
    default: return nullptr;
  }
}

// ---- new ones

void BattleActors::CreateHero() {
  constexpr int COLUMNS = 3;
  constexpr float SPACING = .7f;
  const std::vector<int> ids = BattleManager::Player().Heroes();
  const int count = static_cast<int>(ids.size()), columns = std::min(count, COLUMNS), rows = (count + 2) / COLUMNS;
  const int cell = BattleModule::Instance().Data()->MapData.heroIndex;
  const ActorHome* home = BattleManager::Home();
  const glm::vec2 post = cell > 0 ? GetGridPos(cell) : home ? home->WorldPos() - glm::vec2{0, .5f} : glm::vec2{0, 0};
  // They stand beside the home, where the board has more room, and look after all its gates.
  const glm::vec2 anchor = cell > 0 ? post : post + glm::vec2{post.x > 0 ? -1.8f : 1.8f, 0};
  for (int i = 0; i < count; ++i) {
    const RoleCfg* row = RoleConfig::Get(ids[static_cast<std::size_t>(i)]);
    auto* hero = row ? ObjectPool::Get<ActorHeroBase>(row->Res, BattleRoot::Instance().ActorRoot, 1, false) : nullptr;
    if (!hero) continue;
    const glm::vec2 place{static_cast<float>(i % COLUMNS) - static_cast<float>(columns - 1) / 2,
                          static_cast<float>(i / COLUMNS) - static_cast<float>(rows - 1) / 2};
    hero->Show(row->ID, heroes.NewID(), anchor + place * SPACING);
    hero->Guard(post);
    heroes.Add(*hero);
    BattleManager::Buffs().Welcome(*hero);
  }
}

int BattleActors::CreateSummon(int monster, int parent, glm::vec2 pos, double hp) {
  const MonsterCfg* row = BattleManager::BattleMode() ? MonsterConfig::Get(monster) : nullptr;
  if (!row || (row->IfWaveClean && BattleManager::State() != EBattleState::Battle)) return 0;
  auto* unit = ObjectPool::Get<ActorTowerSummonBase>(row->Res, BattleRoot::Instance().ActorRoot,
                                                     static_cast<float>(row->Scale) * .01f, false);
  if (!unit) return 0;
  const int insID = summons.NewID();
  unit->Show(monster, insID, pos);
  summons.Add(*unit);
  unit->InitSummon(parent, hp);
  return insID;
}

ActorWall* BattleActors::CreateWall(glm::vec2 pos) {
  const BuildingCfg* row = BuildingConfig::Get(WALL);
  auto* wall = row ? ObjectPool::Get<ActorWall>(row->Res, BattleRoot::Instance().BuildingRoot) : nullptr;
  if (!wall) return nullptr;
  const int cell = GetGridIndexByPos(pos);
  wall->Show(WALL, walls.NewID(), GetGridRectByIndex(cell).Centre(), BattleManager::Map().GetGridByRot(cell));
  walls.Add(*wall);
  return wall;
}

void BattleActors::AddBullet(int bullet, glm::vec2 start, glm::vec2 dir, const DamageData& hit) {
  const BulletCfg* row = BulletConfig::Get(bullet);
  if (!row) return;
  if (auto* made = ObjectPool::Get<BulletBase>(row->Res, BattleRoot::Instance().EffectRoot,
                                               static_cast<float>(row->Size) * .01f, false))
    made->Show(bullet, start, dir, hit);
}

void BattleActors::CreateArea(std::string_view res, glm::vec2 pos, const DamageData& hit) {
  if (auto* area = ObjectPool::Get<AreaBase>(res, BattleRoot::Instance().EffectRoot, 1, false)) area->Show(pos, hit);
}

// ---- those who leave

void BattleActors::Remove(int insID) {
  const auto remove = [insID](auto& registry) {
    if (auto* actor = registry.Find(insID)) registry.Remove(*actor);
  };
  remove(enemies);
  remove(summons);
  remove(walls);
  if (!buildings.Find(insID)) return;
  remove(buildings);
  BattleManager::Buildings().UpdateMap();  // its cells are free
}

template <class T>
static void HideAll() {
  std::vector<T*> all;
  BattleRoot::Instance().EffectRoot->CollectBelow(all);
  for (T* one : all) one->Hide();
}

void BattleActors::ClearShots() {
  HideAll<BulletBase>();
  HideAll<AreaBase>();
  HideAll<ActorDropBox>();
}

void BattleActors::Clear() {
  enemies.Clear();
  summons.Clear();
  buildings.Clear();
  walls.Clear();
  heroes.Clear();
}

// ---- one target

ActorEnemyBase* BattleActors::GetNearestEnemy(glm::vec2 pos, float distance, int targetTypes) const {
  return GetAreaNearestEnemy(pos, SAME_SPOT, distance, targetTypes);
}

ActorEnemyBase* BattleActors::GetAreaNearestEnemy(glm::vec2 pos, float minRadius, float maxRadius,
                                                  int targetTypes) const {
  return Nearest(enemies.All(), pos, minRadius, maxRadius,
                 [=](const ActorEnemyBase& enemy) { return enemy.CanHit(targetTypes); });
}

ActorTower* BattleActors::GetNearestTower(glm::vec2 pos, float distance) const {
  return static_cast<ActorTower*>(Nearest(buildings.All(), pos, SAME_SPOT, distance, [](const ActorBuilding& building) {
    return building.BuildingType() == EBuildingType::Tower;
  }));
}

// A unit can only be found by its kind: targetTypes 0 finds none.
ActorTowerSummonBase* BattleActors::GetNearestSummon(glm::vec2 pos, float distance, int targetTypes) const {
  return Nearest(summons.All(), pos, SAME_SPOT, distance, [=](const ActorTowerSummonBase& unit) {
    return unit.Hp() > 0 && targetTypes & 1 << static_cast<int>(unit.EnemyType());
  });
}

ActorWall* BattleActors::GetNearestWell(glm::vec2 pos, float distance) const {
  return Nearest(walls.All(), pos, SAME_SPOT, distance, [](const ActorWall& wall) { return wall.Hp() > 0; });
}

ActorBase* BattleActors::GetNearestEnemy(glm::vec2 pos, float distance, int targetTypes,
                                         std::span<const EActorType> kinds) const {
  for (EActorType kind : kinds) {
    ActorBase* found = nullptr;
    ActorHome* home = BattleManager::Home();
    switch (kind) {
      case EActorType::Enemy: found = GetNearestEnemy(pos, distance, targetTypes); break;
      case EActorType::TowerSummon: found = GetNearestSummon(pos, distance, targetTypes); break;
      case EActorType::Wall: found = GetNearestWell(pos, distance); break;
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

ActorEnemyBase* BattleActors::GetNearBoss(int targetTypes) const {
  ActorEnemyBase* nearest = nullptr;
  float best = 3;
  for (ActorEnemyBase* enemy : enemies.All()) {
    const float height = std::abs(enemy->WorldPos().y);
    if (height >= best || enemy->EnemyQuality() < EEnemyQuality::Elite || !enemy->CanHit(targetTypes)) continue;
    nearest = enemy;
    best = height;
  }
  return nearest;
}

// Among equal crowds the lowest on the board, who is nearest to the home.
ActorEnemyBase* BattleActors::GetEnemyDensest(glm::vec2 pos, float distance, int targetTypes) const {
  constexpr float CROWD = 2;
  const ActorList<ActorEnemyBase> found = GetEnemyInDistance(pos, distance, targetTypes);
  ActorEnemyBase* densest = nullptr;
  int most = 0;
  for (ActorEnemyBase* enemy : found) {
    const glm::vec2 at = enemy->WorldPos();
    int count = 0;
    for (const ActorEnemyBase* other : enemies.All())
      count += glm::distance(other->WorldPos(), at) < CROWD && other->CanHit(targetTypes);
    if (count < most || (count == most && at.y >= densest->WorldPos().y)) continue;
    densest = enemy;
    most = count;
  }
  return densest;
}

// ---- all in an area

// The pieces of one follow each other in the list.
static void Add(ActorList<ActorEnemyBase>& found, ActorEnemyBase& enemy) {
  const ActorEnemyBase* last = found.Empty() ? nullptr : found[found.Count() - 1];
  if (!last || last->Whole() != enemy.Whole()) found.Add(enemy);
}

bool BattleActors::HasBoss() const {
  const ActorEnemyBase* last = boss.Get();
  return last && last->IsShown() && last->EnemyQuality() == EEnemyQuality::Boss;
}

ActorList<ActorEnemyBase> BattleActors::GetAreaEnemy(glm::vec2 pos, float radius, int targetTypes,
                                                     bool useBodyPos) const {
  ActorList<ActorEnemyBase> found;
  for (ActorEnemyBase* enemy : enemies.All())
    if (glm::distance(useBodyPos ? enemy->BodyPos() : enemy->WorldPos(), pos) < radius && enemy->CanHit(targetTypes))
      Add(found, *enemy);
  return found;
}

ActorList<ActorEnemyBase> BattleActors::GetBoundsEnemy(const Rect& bounds, int targetTypes) const {
  ActorList<ActorEnemyBase> found;
  for (ActorEnemyBase* enemy : enemies.All())
    if (bounds.Contains(enemy->WorldPos()) && enemy->CanHit(targetTypes)) Add(found, *enemy);
  return found;
}

ActorList<ActorEnemyBase> BattleActors::GetEnemyInDistance(glm::vec2 pos, float distance, int targetTypes) const {
  ActorList<ActorEnemyBase> found;
  for (ActorEnemyBase* enemy : enemies.All()) {
    const float d = glm::distance(enemy->WorldPos(), pos);
    if (d > .01f && d < distance && enemy->CanHit(targetTypes)) Add(found, *enemy);
  }
  return found;
}

ActorList<ActorEnemyBase> BattleActors::GetAllEnemy(int targetTypes) const {
  ActorList<ActorEnemyBase> found;
  for (ActorEnemyBase* enemy : enemies.All())
    if (enemy->CanHit(targetTypes)) Add(found, *enemy);
  return found;
}

ActorList<ActorBase> BattleActors::GetAreaTarget(glm::vec2 pos, float radius, int targetTypes,
                                                 std::span<const EActorType> kinds,
                                                 std::span<const EBuildingType> types) const {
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
        for (ActorHeroBase* hero : heroes.All()) found.Add(*hero);
        break;
      case EActorType::Enemy: found.Add(GetAreaEnemy(pos, radius, targetTypes, false)); break;
      case EActorType::Building:
        for (ActorBuilding* building : std::views::reverse(buildings.All())) {
          const EBuildingType type = building->BuildingType();
          // The home counts by its whole area.
          const bool isNear = type == EBuildingType::Home ? BattleRoot::GetHomeDistance(pos) < radius : near(*building);
          if (isNear && wants(type, type == EBuildingType::Tower || type == EBuildingType::Home)) found.Add(*building);
        }
        break;
      case EActorType::TowerSummon: addNear(summons.All()); break;
      case EActorType::Wall: addNear(walls.All()); break;
      case EActorType::None: break;
    }
  return found;
}
