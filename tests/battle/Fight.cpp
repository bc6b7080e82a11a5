#include "tests/battle/Fight.h"

#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTower.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "tests/support/Content.h"
#include "tests/support/KeepTables.h"

namespace {
constexpr int OWN = 900001;  // rows that only tests have

// Rows may be added while others are in use: they never move.
template <class Table, class Row>
int AddRow(Row row) {
  auto& rows = const_cast<std::vector<Row>&>(Table::GetList());
  if (!row.ID) row.ID = OWN + static_cast<int>(rows.size());
  assert(rows.size() < rows.capacity());
  rows.push_back(std::move(row));
  Table::Instance().Index();
  return rows.back().ID;
}
template <class Table>
void MakeRoom() {
  auto rows = Table::GetList();
  rows.reserve(rows.size() + 100);
  Table::SetList(std::move(rows));
}
}  // namespace

struct Fight::Tables {
  KeepTables<BuffConfig, SkillConfig, BulletConfig, BuildingConfig, TowerInfoConfig, MonsterConfig> kept;
};

Fight::Fight() {
  OpenTables();
  _tables = std::make_unique<Tables>();
  MakeRoom<BuffConfig>();
  MakeRoom<SkillConfig>();
  MakeRoom<BulletConfig>();
  MakeRoom<BuildingConfig>();
  MakeRoom<MonsterConfig>();
  auto kinds = TowerInfoConfig::GetList();
  for (TowerInfoCfg& kind : kinds) {
    kind.Buffs.clear();                                      // only what a test adds changes a hit
    if (kind.Type == ETowerType::None) kind.Skills.clear();  // and the home's cannons are silent
  }
  kinds.push_back({.Key = OWN,
                   .TargetTypes = {EEnemyType::Ground, EEnemyType::Fly},
                   .AttrTypes = {EAttr::Atk, EAttr::AtkSpeed, EAttr::AtkRange},
                   .AttrValues = {100, 100, 300}});
  TowerInfoConfig::SetList(std::move(kinds));
  AddTemplate("test_tower", R"(<ActorTower><Node name="shoot"/></ActorTower>)");
  AddTemplate("test_enemy", R"(<ActorEnemyBase layer="Enemy" Collider.radius=".2"/>)");

  BattleManager::Init();
  BattleManager::Start(EBattleType::Main, 1);
  game.Run(.3f);
  BattleManager::Continue();
  BattleModeBase& mode = *BattleManager::BattleMode();
  mode.waves.roads.clear();
  mode.waves.roads[99].resize(2);  // the wave goes on for ever: somebody is still to come, in a thousand years
  mode.waves.interval = 3e10f;

  tower = AddTower("test_tower", 20);
  enemy = AddEnemy(tower->WorldPos() + glm::vec2{1, 0});
  Random::Seed(1);
}

Fight::~Fight() { BattleManager::Out(); }

ActorTower* Fight::AddTower(std::string_view res, int cell, int quality) {
  const int id = AddRow<BuildingConfig>(BuildingCfg{.BuildingType = EBuildingType::Tower,
                                                    .Quality = quality,
                                                    .BindID = OWN,
                                                    .Res = std::string(res),
                                                    .Shape = {{1000}}});
  return static_cast<ActorTower*>(BattleManager::BattleMode()->buildings.CreateBuilding({.id = id, .index = cell}));
}

ActorEnemyBase* Fight::AddEnemy(glm::vec2 pos) {
  static constexpr std::string_view RES = "test_enemy";
  const auto& rows = MonsterConfig::GetList();
  const int id = rows.back().Res == RES ? rows.back().ID
                                        : AddRow<MonsterConfig>(MonsterCfg{.Quality = EEnemyQuality::Small,
                                                                           .Res = std::string(RES),
                                                                           .Atk = 10,
                                                                           .HP = 1000,
                                                                           .TargetTypes = {EEnemyType::Ground},
                                                                           .Type = EEnemyType::Ground});
  return BattleManager::BattleMode()->waves.CreateEnemy(id, pos, std::array{pos}, {.ID = id});
}

ActorTower& Fight::Build(int kind) {
  const int cell = tower->OffsetIndex();
  BattleManager::BattleMode()->actors.buildings.Remove(*tower);
  tower = static_cast<ActorTower*>(
      BattleManager::BattleMode()->buildings.CreateBuilding({.id = 40001 + kind * 100, .index = cell}));
  return *tower;
}

ActorEnemyBase& Fight::Meet(int monster) {
  BattleManager::BattleMode()->actors.enemies.Remove(*enemy);
  const int id = BattleManager::CreateEnemy(monster, tower->WorldPos() + glm::vec2{1, 0}, {.ID = monster});
  enemy = static_cast<ActorEnemyBase*>(BattleManager::GetActor(id));
  return *enemy;
}

int Fight::Row(BuffCfg row) { return AddRow<BuffConfig>(std::move(row)); }
int Fight::Row(SkillCfg row) { return AddRow<SkillConfig>(std::move(row)); }
int Fight::Row(BulletCfg row) { return AddRow<BulletConfig>(std::move(row)); }
int Fight::Row(MonsterCfg row) { return AddRow<MonsterConfig>(std::move(row)); }

DamageData Fight::Hit(double damage, int skill) {
  return enemy->OnHurt({.AttackID = tower->InsID(), .SkillID = skill, .Damage = damage});
}
