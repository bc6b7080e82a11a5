#include "battle/flow/BattleWaves.h"

#include <glm/geometric.hpp>

#include "battle/buildings/ActorHole.h"
#include "battle/buildings/ActorHome.h"
#include "battle/buildings/BattleView.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleLineArrow.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/run/BattleModule.h"
#include "engine/ObjectPool.h"
#include "engine/Time.h"
#include "framework/GameEvents.h"

namespace {
constexpr float RAID_SIDE = .2f;  // how far raiders keep to the left and right of their line
}  // namespace

void BattleWaves::Begin() {
  ClearRaidArrows();
  raids.clear();
  _raidCount.clear();
  _ticks = raidStartTick = 0;
  raidStartEffect.clear();
}

void BattleWaves::ClearWave() {
  _mode.actors.enemies.Clear();
  roads.clear();
  raids.clear();
}

void BattleWaves::Clear() {
  ClearWave();
  Begin();
  ClearRaidHole();
}

// ---- the queues

void BattleWaves::CreateQueueEnemy() {
  _untilTick -= GameTime::Delta();
  if (_untilTick >= 0) return;
  _untilTick = interval;
  ++_ticks;
  CreateQueueEnemy(roads, _mode.buildings.Holes());
  if (_ticks < raidStartTick || raids.empty()) return;
  CreateQueueEnemy(raids, _raidHoles);
  if (_ticks != raidStartTick || raidStartEffect.empty()) return;
  for (const auto& [i, hole] : _raidHoles)
    PlayWorldEffect(raidStartEffect, hole->OutPos(), {.duration = 2, .unscaled = true});
  PlayAudio(EAudio::Raid);
}

void BattleWaves::CreateQueueEnemy(Queues& queues, const OrderedMap<int, ActorHole*>& holes) {
  if (holes.empty()) return;
  for (auto& [line, queue] : queues) {
    if (queue.empty()) continue;
    const CreateMonsterInfo info = std::move(queue.front());
    queue.pop_front();
    ActorHole* const* hole = holes.Find(line);
    if (!hole) continue;
    const int insID = CreateEnemy(info.ID, (*hole)->OutPos(), info);
    if (!info.IsRaid) continue;
    ShowRaidArrow(line, (*hole)->OutPos(), queue.empty() ? insID : 0);
    (*hole)->Open();
  }
  while (true) {
    const auto done =
        std::find_if(queues.begin(), queues.end(), [](const auto& entry) { return entry.second.empty(); });
    if (done == queues.end()) return;
    queues.Erase(done->first);
  }
}

// ---- enemies

int BattleWaves::CreateEnemy(int monster, glm::vec2 pos, const CreateMonsterInfo& info) {
  std::vector<glm::vec2> path;
  if (info.IsRaid) {
    const ActorHome* home = _mode.buildings.Home();
    const glm::vec2 goal = home ? home->WorldPos() : glm::vec2{0, 0}, way = goal - pos;
    const float length = glm::length(way), side = ++_raidCount[info.Line] % 2 ? -RAID_SIDE : RAID_SIDE;
    if (length > .00001f) pos += side * glm::vec2{way.y, -way.x} / length;
    path = {goal};
  } else {
    path = _mode.buildings.Map().GetEnemyPath(pos, true);
  }
  const ActorEnemyBase* enemy = CreateEnemy(monster, pos, path, info);
  return enemy ? enemy->InsID() : 0;
}

ActorEnemyBase* BattleWaves::CreateEnemy(int monster, glm::vec2 pos, std::span<const glm::vec2> path,
                                         const CreateMonsterInfo& info) {
  const MonsterCfg* row = MonsterConfig::Get(monster);
  if (!row) {
    Log::Error("there is no monster {0}", monster);
    return nullptr;
  }
  if (row->Quality == EEnemyQuality::Boss) GlobalEvent::DispatchEvent<EGameEvent::BattleBossWarn>(monster);
  auto* enemy = ObjectPool::Get<ActorEnemyBase>(row->Res, BattleRoot::Instance().ActorRoot,
                                                static_cast<float>(row->Scale) * .01f, false);
  if (!enemy) return nullptr;
  const int insID = _mode.actors.enemies.NewID();
  enemy->Show(monster, insID, pos);
  _mode.actors.enemies.Add(*enemy);
  enemy->SetPath(path, true);
  enemy->AddAttr(attr);
  _mode.Meet(monster);
  enemy->SetInfo(info);
  _mode.OnEnemyCreate(*enemy);
  return enemy;
}

// ---- raids

void BattleWaves::CreateRaidHole() {
  ClearRaidHole();
  const std::vector<RaidHoleData>& places = BattleModule::Instance().Data()->MapData.raids;
  for (int i = 0; i < static_cast<int>(places.size()); ++i) {
    const RaidHoleData& place = places[static_cast<std::size_t>(i)];
    if (const Queue* queue = raids.Find(i); !queue || queue->empty()) continue;
    const BuildingCfg* row = BuildingConfig::Get(place.ID);
    if (!row) Log::Error("there is no side hole {0}", place.ID);
    auto* hole = row ? ObjectPool::Get<ActorHole>(row->Res, BattleRoot::Instance().BuildingRoot) : nullptr;
    if (!hole) continue;
    const glm::vec2 pos = glm::vec2(place.PosX, place.PosY) * .001f;
    hole->Show(place.ID, _mode.actors.buildings.NewID(), pos);
    _raidHoles[i] = hole;
    BattleView::Instance().sideHoles.push_back(hole->OutPos());
    ShowRaidArrow(i, pos, 0);
  }
  BattleView::Instance().SetCameraPos(_mode.State());
}

void BattleWaves::ClearRaidHole() {
  for (auto& [i, hole] : _raidHoles) hole->Hide();
  _raidHoles.clear();
  BattleView::Instance().sideHoles.clear();
}

void BattleWaves::ShowRaidArrow(int hole, glm::vec2 from, int insID) {
  BattleLineArrow* arrow = _raidArrows.Contains(hole) ? _raidArrows[hole] : nullptr;
  if (!arrow) {
    const ActorHome* home = _mode.buildings.Home();
    if (home) arrow = ObjectPool::Get<BattleLineArrow>("eff_line_arrow", BattleRoot::Instance().EffectRoot);
    if (!arrow) return;
    arrow->Show(from, home->WorldPos());
    _raidArrows[hole] = arrow;
  }
  if (insID > 0) arrow->Follow(insID);
}

void BattleWaves::ClearRaidArrows() {
  for (auto& [hole, arrow] : _raidArrows) ObjectPool::Release(arrow->object);
  _raidArrows.clear();
}
