#include "app/Script.h"
#include "app/ShowScene.h"
#include "battle/board/Grid.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/towers/ActorTower.h"
#include "config/Skills.h"
#include "engine/Image.h"
#include "engine/Random.h"
#include "engine/Template.h"

// A crowd as any engine could play it, to compare what its frames cost. It walks, aims, shoots and falls as everybody
// does in a battle; only numbers, road and the star in which the towers shoot are its own.

namespace {
constexpr int MONSTER = 990000, TOWER = 990001, SKILL = 990002, SHOT = 990003;  // rows that no table has
constexpr int SLOWEST = 70, FASTEST = 90;                                       // hundredths of a unit a second
constexpr int STAR = 8, MOST_SHOTS = 300;

int hits = 0, kills = 0, flying = 0;
double health = 0;  // of an enemy

class CrowdTower final : public ActorTower {
 protected:
  void DoShoot(DamageData hit) override {
    if (flying >= MOST_SHOTS) return;
    hit.TargetID = 0;
    for (int i = 0; i < STAR; ++i)
      BattleManager::AddBullet(SHOT, ShootPos(), Direction(360.f / STAR * static_cast<float>(i)), hit);
    flying += STAR;
  }
};
}  // namespace
EXPORT_CLASS(CrowdTower)

namespace {
constexpr const char* TOWER_LOOK = R"(<CrowdTower layer="Tower" sorting="Game" order="-10" Collider.size=".7 .7">
  <Sprite name="plate" sprite="battle/plate_1" pos="0 -.1"/>
  <Node name="gun" bind="tsGun" pos="0 .13"> <Sprite sprite="battle/bow-and-arrow"/> <Node name="shoot" pos=".3 0"/> </Node>
</CrowdTower>)";

template <class Table, class Row>
void Add(Row row) {
  auto rows = Table::GetList();
  rows.push_back(std::move(row));
  Table::SetList(std::move(rows));
}

void AddRows() {
  static constexpr ClassEntry CLASSES[] = {Class<CrowdTower>};
  RegisterClasses(CLASSES);
  AddTemplate("crowd_tower", TOWER_LOOK);
  for (int speed = SLOWEST; speed <= FASTEST; ++speed)
    Add<MonsterConfig>(MonsterCfg{
        .ID = MONSTER + speed, .Res = "enemy_nibble", .HP = 500, .Speed = speed, .Type = EEnemyType::Ground});
  Add<BulletConfig>(BulletCfg{.ID = SHOT, .Res = "bullet_arrow", .Speed = 800});
  Add<SkillConfig>(SkillCfg{.ID = SKILL, .Actor = "SkillTower", .Bullet = SHOT});
  Add<TowerInfoConfig>(TowerInfoCfg{.Key = TOWER,
                                    .AttrTypes = {EAttr::Atk, EAttr::AtkSpeed, EAttr::AtkRange},
                                    .AttrValues = {10, 200, 250},
                                    .Skills = {SKILL}});
  Add<BuildingConfig>(BuildingCfg{.ID = TOWER,
                                  .BuildingType = EBuildingType::Tower,
                                  .Quality = 1,
                                  .BindID = TOWER,
                                  .Res = "crowd_tower",
                                  .Shape = {{1000}}});
}

// From the upper left corner down, row after row, with room for two rows of towers in between.
std::vector<int> Road() {
  std::vector<int> road{0};
  for (int row = 1, side = 0; row < GRID_ROW - 2; row += 3, side = GRID_COL - 1 - side) {
    for (int i = 0; i < GRID_COL; ++i) road.push_back(row * GRID_COL + std::abs(side - i));
    for (int below = 1; below <= 2 && row + 3 < GRID_ROW - 2; ++below)
      road.push_back((row + below) * GRID_COL + GRID_COL - 1 - side);
  }
  return road;
}

void Walk(ActorEnemyBase& enemy, std::span<const int> road) {
  std::vector<glm::vec2> path;
  for (int cell : road) path.push_back(GetGridPos(cell));
  enemy.SetPos(path.front());
  enemy.SetPath(path, true);
}

void AddEnemy(std::span<const int> road) {
  const int speed = Random::Rules().Int(SLOWEST, FASTEST + 1);
  const int insID = BattleManager::CreateEnemy(MONSTER + speed, GetGridPos(road.front()), {.InitHp = health});
  Walk(static_cast<ActorEnemyBase&>(*BattleManager::GetActor(insID)), road);
}

// Who fell or arrived starts again.
Task<> Refill(std::vector<int> road, int enemies) {
  while (true) {
    co_await NextFrame();
    for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.All())
      if (enemy->PathLeft() == 0) Walk(*enemy, road);
    while (std::ssize(BattleManager::Actors().enemies.All()) < enemies) AddEnemy(road);
  }
}

Task<> Crowd(Script& script) {
  const int enemies = static_cast<int>(script.TakeNumber()), towers = static_cast<int>(script.TakeNumber());
  health = script.Words() > 0 ? script.TakeNumber() : 500;
  co_await BeginBattle(1, AddRows);
  BattleManager::Continue();
  co_await NextFrame();
  BattleModeBase* mode = BattleManager::BattleMode();
  mode->waves.Clear();

  const std::vector<int> road = Road();
  for (int cell : road) {
    Object* piece = Scene::Make("road", BattleRoot::Instance().BuildingRoot);
    piece->Add<Sprite>()->SetSprite("battle/road_straight_1");
    piece->position = GetGridPos(cell);
    piece->rotation = cell / GRID_COL % 3 == 1 ? 90.f : 0.f;
  }
  for (int cell = 0, built = 0; cell < GRID_MAX && built < towers; ++cell)
    if (cell / GRID_COL % 3 != 1 && std::find(road.begin(), road.end(), cell) == road.end() && ++built)
      mode->buildings.CreateBuilding({.id = TOWER, .index = cell});

  hits = kills = flying = 0;
  BattleEvent::AddEvent<EBattleEvent::OnDamage>(mode->life, [] { ++hits; });
  BattleEvent::AddEvent<EBattleEvent::OnDead>(mode->life, [] { ++kills; });
  BattleEvent::AddEvent<EBattleEvent::OnBulletHide>(mode->life, [] { --flying; });
  for (int i = 0; i < enemies; ++i) AddEnemy(std::span(road).subspan(static_cast<std::size_t>(i) % (road.size() - 1)));
  Start(mode->life, Refill(road, enemies));
}

constexpr ScriptCommand COMMANDS[] = {{"crowd", "crowd ENEMIES TOWERS [HEALTH]", Crowd}};
constexpr ScriptValue VALUES[] = {
    {"hits", [] { return std::to_string(hits); }},
    {"kills", [] { return std::to_string(kills); }},
};
}  // namespace

ScriptTopic CrowdTopic() { return {.commands = COMMANDS, .values = VALUES, .places = {}}; }
