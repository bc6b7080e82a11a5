#include "battle/flow/BattleModeDragon.h"

#include "battle/buildings/ActorHole.h"
#include "battle/buildings/ActorHome.h"
#include "battle/buildings/BattleView.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleRoot.h"
#include "battle/run/BattleModule.h"
#include "config/ConstValue.h"
#include "engine/Time.h"
#include "framework/GameEvents.h"
#include "framework/Util.h"
#include "player/LevelModule.h"

namespace {
constexpr float START_TIME = 2, INTERVAL = .1f;
constexpr int TICK_SOUND = 902, GO_SOUND = 903, REVIVE_SOUND = 803;

// How sturdy a ball is. The head never feels anything, so he does not count.
double HealthOf(const CreateMonsterInfo& info) {
  const MonsterCfg* row = MonsterConfig::Get(info.ID);
  return row ? row->HP * (1 + info.AddAttr.GetAttr(EAttr::HpBonus)) : 0;
}
}  // namespace

void BattleModeDragon::OnStart() {
  _levelCfg = DragonLevelConfig::Get(LevelID());
  if (!_levelCfg) return;
  _startTime = START_TIME;
  BattleRoot::Instance().LoadMap(_levelCfg->MapBg);
  BattleRoot::Instance().sceneCamera->heightAxis = {1, 1};
  BattleView::Instance().ShowGround();
  PlayAudio(_levelCfg->Music);
  std::vector<int> monsters;
  for (const auto* group : {&_levelCfg->SegmentGroup_1, &_levelCfg->SegmentGroup_2})
    monsters.insert(monsters.end(), group->begin(), group->end());
  BattleModule::Instance().SetLevelMonsterTypes(TypesOf(monsters));
}

OrderedMap<EAttr, float> BattleModeDragon::Strength() const {
  if (!_levelCfg || _levelCfg->SegmentGroup_1.empty()) return {};
  OrderedMap<EAttr, float> strength = LevelModule::GetMonsterAttr(_levelCfg->SegmentGroup_1[0], 0);
  strength.Erase(EAttr::Hp);  // the head's, which nobody can hurt
  if (_fullHp > 0) strength[EAttr::Hp] = static_cast<float>(_fullHp);
  return strength;
}

// ---- what comes

void BattleModeDragon::CreateWave(bool isRecover, bool) {
  waves.attr.Clear();
  waves.roads.clear();
  _lines.clear();
  _totalEnemyCount = _createdEnemyCount = 0;
  _fullHp = 0;
  const int roads = static_cast<int>(buildings.Map().GetHolePosAndRot().size());
  for (int line = 0; line < std::min(roads, static_cast<int>(_roads.size())); ++line) ParseLineEnemy(line);
  if (isRecover) return;
  BattleModule::Instance().RefreshRandBuilding(false, true);
  SetState(EBattleState::Wait);
  player.TakeTry();
  const int coins = _levelCfg->Coin + (buildings.Home() ? static_cast<int>(buildings.Home()->GetAttr(EAttr::Coin)) : 0);
  DropReward(RunProp::PENNIES, coins, BattleRoot::WorldPosToScreen({0, 0}), 10);
  GlobalEvent::DispatchEvent<EGameEvent::BattleWave>(false, false);
  buildings.CreateHole();
  ::Start(life, DoDelayStart());
}

void BattleModeDragon::ParseLineEnemy(int line) {
  const DragonLevelCfg& row = *_levelCfg;
  const auto& ids = line == 0 ? row.SegmentGroup_1 : row.SegmentGroup_2;
  const auto& add = line == 0 ? row.SegmentAdd_1 : row.SegmentAdd_2;
  const auto& rewards = line == 0 ? row.SegmentReward_1 : row.SegmentReward_2;
  const auto& boxes = line == 0 ? row.SegmentBox_1 : row.SegmentBox_2;
  if (ids.empty()) return;

  // He stops in the middle of the last cell, or the home would hide his face.
  const CellList& road = buildings.Map().RoadPath()[static_cast<std::size_t>(line)];
  std::vector<glm::vec2> way;
  for (int cell : road) way.push_back(GetGridPos(cell));
  _roads[static_cast<std::size_t>(line)] = DragonRoad(way);

  BattleWaves::Queue& queue = waves.roads[line];
  for (std::size_t i = 0; i < ids.size(); ++i) {
    CreateMonsterInfo info{.ID = ids[i], .Line = line, .Exp = static_cast<float>(row.SegmentExp)};
    if (i < add.size()) info.AddAttr.AddAttr(EAttr::HpBonus, add[i] * 100, EAttrFrom::Buff);
    if (i < rewards.size())
      for (const IntPair& reward : rewards[i].Pairs()) info.AddReward(reward.first, reward.second);
    if (i < boxes.size()) info.BoxType = boxes[i];
    if (i > 0) _fullHp += HealthOf(info);
    queue.push_back(std::move(info));
  }
  _lines[line].leader = queue.front();
  _totalEnemyCount += static_cast<int>(ids.size());
}

Task<> BattleModeDragon::DoDelayStart() {
  for (int left = ConstValue::DragonDelayStart;; --left) {
    GlobalEvent::DispatchEvent<EGameEvent::BattleDelayStart>(left);
    PlayAudio(left > 0 ? TICK_SOUND : GO_SOUND);
    if (left <= 0) break;
    co_await Seconds(1);
  }
  SetState(EBattleState::Battle);
}

void BattleModeDragon::CreateQueueEnemy() {
  for (auto& [line, all] : _lines) {
    if (all.hasBegun && !all.head) Lead(line);
    if (all.head) all.head->hasMore = waves.roads.Contains(line);
  }
  _untilTick -= GameTime::Delta();
  if (_untilTick >= 0) return;
  _untilTick = INTERVAL;
  for (auto& [line, all] : _lines) {
    BattleWaves::Queue* queue = waves.roads.Find(line);
    ActorHole* const* hole = buildings.Holes().Find(line);
    if (!queue || !hole || (all.head && !all.head->CanCreateBody())) continue;
    const CreateMonsterInfo info = std::move(queue->front());
    queue->pop_front();
    if (queue->empty()) waves.roads.Erase(line);
    ++_createdEnemyCount;
    all.hasBegun = true;
    waves.CreateEnemy(info.ID, (*hole)->OutPos(), {}, info);
  }
}

// Whatever took his head, his balls grow another one.
void BattleModeDragon::Lead(int line) {
  CreateMonsterInfo info = _lines[line].leader;
  info.Exp = 0;
  waves.CreateEnemy(info.ID, _roads[static_cast<std::size_t>(line)].At(0), {}, info);
  ActorEnemyDragonHead* head = _lines[line].head.Get();
  if (!head) return;
  float place = 0;
  for (ActorEnemyBase* enemy : actors.enemies.All()) {
    auto* body = dynamic_cast<ActorEnemyDragon*>(enemy);
    if (!body || body == head || !body->IsMain() || body->CreateInfo().Line != line) continue;
    head->AddBody(*body);
    place = std::max(place, body->Progress());
  }
  head->SetProgress(place + head->UseProgress(), true);
}

// Pieces of a ball do not come this way: only who belongs to a line does.
void BattleModeDragon::OnEnemyCreate(ActorEnemyBase& enemy) {
  auto* piece = dynamic_cast<ActorEnemyDragon*>(&enemy);
  if (piece && !piece->IsMain()) return;
  auto& met = BattleModule::Instance().MonsterAppearWave;
  if (const LevelCfg* level = LevelConfig::Get(LevelID());
      level && !level->WaveID.empty() && !met.Get().Contains(enemy.CfgID()))
    met.Edit()[enemy.CfgID()] = level->WaveID.front();
  BattleModeBase::OnEnemyCreate(enemy);
  Line* line = piece ? _lines.Find(piece->CreateInfo().Line) : nullptr;
  if (!line) return;
  piece->SetRoad(_roads[static_cast<std::size_t>(piece->CreateInfo().Line)]);
  if (line->head)
    line->head->AddBody(*piece);
  else if (auto* head = dynamic_cast<ActorEnemyDragonHead*>(piece))
    line->head = head;
  else {
    Log::Error("------not find dragon head------");
    BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(piece->InsID());
  }
}

// ---- the end

bool BattleModeDragon::IsCleared() const {
  return waves.IsEmpty() && std::all_of(_lines.begin(), _lines.end(), [](const auto& line) {
           return line.second.head && line.second.head->IsClean();
         });
}

void BattleModeDragon::CheckSettle() {
  std::vector<int> done;
  for (auto& [line, all] : _lines)
    if (all.head && all.head->IsClean() && !waves.roads.Contains(line)) done.push_back(line);
  for (int line : done) {
    const Ref<ActorEnemyDragonHead> head = _lines[line].head;
    _lines.Erase(line);
    DamageData last{.TargetID = head->InsID()};
    head->OnDead(last);
  }
  if (_lines.empty() && waves.IsEmpty()) Settle(true);
}

double BattleModeDragon::GetHPProgress() const {
  double left = 0;
  for (const auto& [line, all] : _lines)
    if (all.head) left += all.head->GetLeftHP();
  for (const auto& [line, queue] : waves.roads)
    for (const CreateMonsterInfo& info : queue) left += HealthOf(info);
  return _fullHp > 0 ? std::max(0., 1 - left / _fullHp) : 0;
}

bool BattleModeDragon::IsInRage() const {
  return std::any_of(_lines.begin(), _lines.end(),
                     [](const auto& line) { return line.second.head && line.second.head->IsInRage(); });
}

std::string BattleModeDragon::GetShowWave() const {
  const int percent = _totalEnemyCount > 0 ? 100 * _createdEnemyCount / _totalEnemyCount : 0;
  return Util::GetLocalize("challenge_progress", fmt::format("{}%", percent));
}

void BattleModeDragon::Revive() {
  if (!buildings.Home()) return;
  BattleModule::Instance().CountRevive();
  PlayAudio(REVIVE_SOUND);
  buildings.Home()->Revive();
  SetState(EBattleState::Battle);
}
