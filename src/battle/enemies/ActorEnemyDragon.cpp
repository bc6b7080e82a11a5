#include "battle/enemies/ActorEnemyDragon.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "battle/core/BattleLook.h"
#include "battle/core/BattleRoot.h"
#include "battle/field/BattleActors.h"
#include "config/Props.h"
#include "engine/ObjectPool.h"
#include "engine/Random.h"

namespace {
constexpr float CORNER = .3f;      // units before and after a corner at which he begins and ends to turn
constexpr int CORNER_POINTS = 6;   // that make it round
constexpr float FULLY_OUT = .76f;  // units from the hole at which a ball has its full size
constexpr int BALL_LOST_SOUND = 901;

// One after the other, each somewhere beside its place.
Task<> Burst(std::string effect, std::vector<glm::vec2> pieces) {
  constexpr float ASIDE = .7f;  // units at most
  for (const glm::vec2 place : pieces) {
    PlayAudio(BALL_LOST_SOUND);
    PlayWorldEffect(effect, place + Random::Looks().InCircle(ASIDE),
                    {.scale = Random::Looks().Float(.8f, 1.2f), .unscaled = true});
    co_await Seconds(.05f);
  }
}
}  // namespace

// ---- the road

DragonRoad::DragonRoad(std::span<const glm::vec2> points) {
  const auto add = [this](glm::vec2 point) {
    const float step = _points.empty() ? 0 : glm::distance(_points.back(), point);
    if (!_points.empty() && step < 1e-4f) return;
    _way.push_back(_points.empty() ? 0 : _way.back() + step);
    _points.push_back(point);
  };
  for (std::size_t i = 0; i < points.size(); ++i) {
    const glm::vec2 corner = points[i];
    if (i == 0 || i + 1 == points.size()) {
      add(corner);
      continue;
    }
    const glm::vec2 in = corner - points[i - 1], out = points[i + 1] - corner;
    if (std::abs(in.x * out.y - in.y * out.x) < 1e-4f) continue;  // straight on
    const glm::vec2 from = corner - glm::normalize(in) * CORNER, to = corner + glm::normalize(out) * CORNER;
    for (int step = 0; step <= CORNER_POINTS; ++step) {
      const float t = static_cast<float>(step) / CORNER_POINTS;
      add(glm::mix(glm::mix(from, corner, t), glm::mix(corner, to, t), t));
    }
  }
  if (_points.size() > 1) _length = _way.back();
}

glm::vec2 DragonRoad::At(float share) const {
  if (_points.empty()) return {0, 0};
  const float way = std::clamp(share, 0.f, 1.f) * _length;
  const auto next = static_cast<std::size_t>(std::upper_bound(_way.begin(), _way.end(), way) - _way.begin());
  if (next == _points.size()) return _points.back();
  return glm::mix(_points[next - 1], _points[next], (way - _way[next - 1]) / (_way[next] - _way[next - 1]));
}

// ---- a ball and its pieces

void ActorEnemyDragon::Show(int cfgID, int insID, glm::vec2 pos, float rot) {
  _road = nullptr;
  _progress = 0;
  hasJoined = false;
  _head = {};
  _nodeParent = {};
  _listNodes.clear();
  ActorEnemyBase::Show(cfgID, insID, pos, rot);
  _pieces = std::max(1, std::atoi(Cfg().Args.c_str()));
  _fullSize = object->scale.y;
  _curPos = _aim = object->position = pos;
  SetNoControl(false);
}

void ActorEnemyDragon::SetInfo(const CreateMonsterInfo& info) {
  ActorEnemyBase::SetInfo(info);
  _hasShowBar = info.BoxType < 0;  // only who carries something tells his health
  ShowLoad();
  CreateNodes();
}

// Nobody else hears of a piece: it comes and goes with its ball, which moves it.
void ActorEnemyDragon::CreateNodes() {
  auto& enemies = BattleManager::Actors().enemies;
  for (int i = 1; i < _pieces; ++i) {
    auto* node = ObjectPool::Get<ActorEnemyDragon>("dragon_piece", BattleRoot::Instance().ActorRoot);
    if (!node) return;
    node->Show(CfgID(), enemies.NewID(), WorldPos());
    node->_createInfo = {.ID = CfgID(), .Line = _createInfo.Line, .Arg = InsID()};
    node->_nodeParent = this;
    node->SetEnabled(false);
    enemies.Add(*node);
    _listNodes.emplace_back(node);
  }
}

void ActorEnemyDragon::Hide() {
  for (const auto& node : _listNodes)
    if (node) BattleManager::Actors().enemies.Remove(*node.Get());
  _listNodes.clear();
  if (IsMain()) return ActorEnemyBase::Hide();
  EndLife();
  ObjectPool::Release(object);
}

// What the player would see fly to its counter.
void ActorEnemyDragon::ShowLoad() {
  const PropCfg* prop = _createInfo.BoxReward.empty() ? nullptr : PropConfig::Get(_createInfo.BoxReward[0].ID);
  if (basket) basket->SetActive(prop);
  if (!load) return;
  load->object->SetActive(prop);
  if (prop) load->SetSprite(prop->Atlas + "/" + prop->Icon);
}

void ActorEnemyDragon::SetRoad(const DragonRoad& road) {
  _road = &road;
  SetProgress(0, false);
}

void ActorEnemyDragon::SetProgress(float share, bool) {
  if (!_road) return;
  _progress = std::clamp(share, 0.f, 1.f);
  const glm::vec2 place = _road->At(_progress);
  SetFlip(place.x - _curPos.x);
  _curPos = object->position = _aim = place;
  const float step = Space / PathLength();
  const std::size_t middle = std::max<std::size_t>(_listNodes.size() / 2, 1) - 1;
  for (std::size_t i = 0; i < _listNodes.size(); ++i) {
    ActorEnemyDragon* node = _listNodes[i].Get();
    if (!node) continue;
    node->_progress = std::max(0.f, _progress - step * static_cast<float>(i + 1));
    node->_curPos = node->object->position = node->_aim = _road->At(node->_progress);
    if (i == middle) _aim = node->_aim;
  }
  // Its health is a number on its belly, once it is out.
  if (!_hasShowBar && _createInfo.BoxType >= 0 && _listNodes.size() >= 2 && _progress > 3 * step) ShowHpBar();
}

void ActorEnemyDragon::OnUpdate() {
  const float size = _fullSize * std::min(1.f, _progress * PathLength() / FULLY_OUT);
  object->scale = {size, size};
}

void ActorEnemyDragon::SetFlip(float x) {
  if (turns && std::abs(x) > 1e-4f) turns->scale.x = std::copysign(turns->scale.x, x > 0 ? -1.f : 1.f);
}

// ---- hits

DamageData ActorEnemyDragon::OnHurt(DamageData hit, std::string_view eff, int soundID) {
  if (IsMain()) return ActorEnemyBase::OnHurt(std::move(hit), eff, soundID);
  ActorEnemyDragon* whole = _nodeParent.Get();
  if (!whole || !IsShown()) return hit;
  PlayWorldEffect(eff, BodyPos(), {.isRepeat = true, .interval = .1f});
  PlayAudio(soundID);
  return whole->OnHurt(std::move(hit));
}

void ActorEnemyDragon::OnDead(DamageData& hit) {
  PlayAudio(BALL_LOST_SOUND);
  std::vector<glm::vec2> pieces;
  for (const auto& node : _listNodes)
    if (node) pieces.push_back(node->WorldPos());
  Start(BattleManager::Actors().life, Burst(Cfg().DeathEffect, std::move(pieces)));
  ActorEnemyBase::OnDead(hit);
}

// What slows one ball slows all of him, by as much and for as long.
BuffBase* ActorEnemyDragon::AddBuff(int id, DamageData* hit, float seconds) {
  if (ActorEnemyDragon* whole = _nodeParent.Get()) return whole->AddBuff(id, hit, seconds);
  const int insID = InsID();
  BuffBase* buff = ActorEnemyBase::AddBuff(id, hit, seconds);
  if (_head) _head->AddBuff(id, hit, seconds);
  return InsID() == insID ? buff : nullptr;
}

std::shared_ptr<Life> ActorEnemyDragon::Hold(float share) {
  if (ActorEnemyDragon* whole = _nodeParent.Get()) return whole->Hold(share);
  return _head ? _head->Hold(share) : ActorEnemyBase::Hold(share);
}

void ActorEnemyDragon::SetNoControl(bool rages) {
  if (ball) ball->Keep(rages ? "baozou" : "daiji");
  if (flame) flame->grey = rages ? 0.f : 1.f;
}

void ActorEnemyDragon::Clack() {
  if (ball) ball->Play("clack", false, false, 1);
}

EXPORT_CLASS(ActorEnemyDragon)
