#include "battle/enemies/ActorEnemyBase.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "battle/board/BattleMap.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/enemies/EnemyStates.h"
#include "battle/field/ActorDropBox.h"
#include "battle/run/BattleData.h"
#include "config/ConstValue.h"
#include "config/Progress.h"
#include "engine/Clips.h"
#include "engine/Image.h"
#include "engine/ObjectPool.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "framework/GameEvents.h"
#include "framework/Geometry.h"

namespace {
constexpr float CHECK_INTERVAL = .2f;
constexpr float SMALLEST = .2f;  // as it climbs out
}  // namespace

void CreateMonsterInfo::AddReward(int id, int num) {
  constexpr int TICKET = 7;
  if (id != TICKET && id != RunProp::TICKETS) BoxReward.push_back({id, num});
}

void ActorEnemyBase::OnInit() {
  _actorType = EActorType::Enemy;
  _isCanAtk = true;
  _atkActorTypes = {EActorType::Wall, EActorType::TowerSummon, EActorType::Building};
}

void ActorEnemyBase::Show(int cfgID, int insID, glm::vec2 pos, float rot) {
  _monsterCfg = MonsterConfig::Get(cfgID);
  const MonsterCfg& row = *_monsterCfg;
  BuffScale = static_cast<float>(row.BuffScale) * .01f;
  HpBarScale = static_cast<float>(row.HpBarScale) * .01f;
  _targetTypes = 0;
  for (EEnemyType type : row.TargetTypes) _targetTypes |= 1 << static_cast<int>(type);
  ActorBase::Show(cfgID, insID, pos, rot);

  _attr.AddAttr(row.AttrTypes, row.AttrValues, EAttrFrom::Self);
  _attr.AddAttr(EAttr::Atk, row.Atk, EAttrFrom::Self);
  _hp = _hpMax = _initMaxHp = row.HP;
  _moveSpeed = static_cast<float>(row.Speed) * .01f;
  _atkRange = static_cast<float>(row.Distance) * .01f;
  _alertRange = static_cast<float>(row.AlertDistance) * .01f;
  _enemyType = row.Type;
  _moveDir = {0, 0};
  _path.clear();
  _nextPoint = timesDragged = 0;
  _target = {};
  _checkTargetTime = 0;
  _createInfo = {};
  object->order = row.Type == EEnemyType::Fly ? 2 : 0;
  if (Clips* body = object->GetBelow<Clips>(); body && body->skin != row.Skin) body->SetSkin(row.Skin);
  CreateStateMachine();
  CreateSkills();
  CreateBuffs();
  DoOutShow();
}

void ActorEnemyBase::SetInfo(const CreateMonsterInfo& info) {
  _createInfo = info;
  AddAttr(info.AddAttr);
  if (info.InitHp > 0) SetHp(info.InitHp);
  BattleEvent::DispatchEvent<EBattleEvent::CreateMonster>(*this, info.IfSpeech);
  // Who comes in place of somebody wounded may have fallen below his own limit already.
  DamageData wound{.TargetID = InsID(), .Pos = WorldPos()};
  if (_hp < _hpMax) BattleEvent::DispatchEvent<EBattleEvent::OnHpChange>(wound, _hp, _hpMax);
}

void ActorEnemyBase::CreateStateMachine() {
  _machine.Begin<EnemyStateIdle, EnemyStateMove, EnemyStateDead, EnemyStateAtk, EnemyStateGiddy>(*this);
}

void ActorEnemyBase::CreateSkills() {
  for (int skill : _monsterCfg->Skills) AddSkill(skill);
}
void ActorEnemyBase::CreateBuffs() {
  for (int buff : _monsterCfg->Buffs) AddBuff(buff);
}

void ActorEnemyBase::DoOutShow() {
  _fullSize = std::abs(object->scale.x);
  _outTime = 0;
}

void ActorEnemyBase::OnUpdate() {
  object->alpha = IsAway() ? 0.f : 1.f;  // with all that hangs on it
  _machine.Update();
  const float before = std::exchange(_outTime, _outTime + GameTime::Delta());
  if (before < _growTime) {
    // Soon large enough to be seen: some are shot right at the hole.
    const float size = glm::mix(SMALLEST, _fullSize, Ease(EEase::OutCubic, std::min(1.f, _outTime / _growTime)));
    object->scale = {std::copysign(size, object->scale.x), size};
    if (_outTime >= _growTime && _enemyType == EEnemyType::Fly) ShowHpBar();
  }
  const auto [patience, anger] = ConstValue::MonsterCrazyBuff;
  if (before < static_cast<float>(patience) && _outTime >= static_cast<float>(patience)) AddBuff(anger);
}

void ActorEnemyBase::Hide() {
  _machine.ForceOutAll();
  ActorBase::Hide();
}

// ---- walking

void ActorEnemyBase::SetPath(std::span<const glm::vec2> path, bool forceMove) {
  if (forceMove) {  // it may come from afar, and whom it fought is still there
    _target = {};
    _checkTargetTime = 0;
  }
  _path.assign(path.begin(), path.end());
  _nextPoint = 0;
  SetNextPoint();
  SetFlip();
  if (forceMove) _machine.ForceGoto(EEnemyState::Move);
}

void ActorEnemyBase::GoOn() {
  std::vector<glm::vec2> way = BattleManager::Map().GetEnemyPath(_curPos, !IsRaid());
  // The next road may be one that it had still before it: nobody gets further by a push or a drag.
  constexpr float THERE = .01f;
  if (PathLeft() > std::ssize(way) && BattleRoot::GetHomeDistance(_path.back()) < THERE)
    way.assign(_path.begin() + _nextPoint, _path.end());
  SetPath(way, true);
}

bool ActorEnemyBase::SetNextPoint() {
  if (PathLeft() == 0) return false;
  _nextPlace = _path[static_cast<std::size_t>(_nextPoint)];
  const glm::vec2 way = _nextPlace - _curPos;
  const float length = glm::length(way);
  _moveDir = length > .00001f ? way / length : glm::vec2{0, 0};
  return true;
}

void ActorEnemyBase::SetPos(glm::vec2 pos) {
  ActorBase::SetPos(pos);
  if (_machine.CurState() != EEnemyState::Move || PathLeft() == 0) return;
  const glm::vec2 way = _nextPlace - _curPos;
  if (glm::dot(way, _moveDir) <= 0 && !IsStopped()) {  // passed it, and nobody drags it
    ++_nextPoint;
    const glm::vec2 before = _moveDir;
    if (!SetNextPoint()) return _machine.Goto(EEnemyState::Idle);
    SetFlip();
    if (before != glm::vec2{0, 0} && std::abs(glm::dot(before, _moveDir)) < .1f)
      BattleEvent::DispatchEvent<EBattleEvent::OnCross>(InsID());
  }
}

void ActorEnemyBase::SetFlip(float x) { object->scale.x = std::copysign(object->scale.x, x > 0 ? 1.f : -1.f); }

void ActorEnemyBase::SetFlip() {
  constexpr float STRAIGHT = .05f;  // neither left nor right
  float x = _moveDir.x;
  if (const ActorBase* target = _target.Get(); target && target->IsAlive())
    x = Util::ManualNormalize(target->WorldPos() - WorldPos(), .5f).x;
  // Straight up or down it looks where the road turns next, or to the home.
  for (int i = _nextPoint; std::abs(x) <= STRAIGHT && i + 1 < static_cast<int>(_path.size()); ++i)
    x = _path[static_cast<std::size_t>(i) + 1].x - _path[static_cast<std::size_t>(i)].x;
  if (const ActorBase* home = BattleManager::Home(); home && std::abs(x) <= STRAIGHT)
    x = home->WorldPos().x - WorldPos().x;
  SetFlip(x);
}

std::shared_ptr<Life> ActorEnemyBase::Hold(float share) {
  auto held = std::make_shared<Life>();
  AddAnimSpeed(*held, share);
  return held;
}

// ---- fighting

bool ActorEnemyBase::MeetsOnRoad(const ActorBase& unit) const {
  const int here = GetGridIndexByPos(WorldPos()), there = GetGridIndexByPos(unit.WorldPos());
  return here >= 0 && there >= 0 && BattleManager::Map().CheckIndexInRoad({here, there});
}

void ActorEnemyBase::CheckTarget() {
  const ActorBase* held = _target.Get();
  if (held && held->IsAlive() && glm::distance(held->WorldPos(), WorldPos()) <= _alertRange) return;
  _target = BattleManager::GetNearestTarget(WorldPos(), _alertRange, _targetTypes, _atkActorTypes);
  if (_target && _target->ActorType() == EActorType::TowerSummon && !MeetsOnRoad(*_target.Get()))
    _target = BattleManager::GetNearestTarget(WorldPos(), _alertRange, _targetTypes,
                                              std::array{EActorType::Wall, EActorType::Building});
  if (_target) return;
  // At the end of the road the home is near, however wide it is.
  const BattleMap& map = BattleManager::Map();
  const int left = map.GetGridCountToPathEnd(GetGridIndexByPos(WorldPos()));
  if (BattleRoot::GetHomeDistance(WorldPos()) < _atkRange && PathLeft() <= 2 && left >= 0 && left <= 2)
    _target = BattleManager::Home();
}

ActorBase* ActorEnemyBase::GetTargetInAlert() {
  if (GameTime::Now() >= _checkTargetTime) {
    _checkTargetTime = GameTime::Now() + CHECK_INTERVAL;
    CheckTarget();
  }
  ActorBase* target = _target.Get();
  return target && target->IsAlive() ? target : nullptr;
}

ActorBase* ActorEnemyBase::GetTarget() {
  ActorBase* target = GetTargetInAlert();
  if (!target) return nullptr;
  const float distance = target == BattleManager::Home() ? BattleRoot::GetHomeDistance(WorldPos())
                                                         : glm::distance(target->WorldPos(), WorldPos());
  return distance < _atkRange ? target : nullptr;
}

void ActorEnemyBase::Attack(const DamageData& hit) {
  SetFlip();
  _machine.ForceGoto(EEnemyState::Atk, {.hit = &hit});
}

void ActorEnemyBase::DoAttack(const DamageData& hit) {
  ActorBase* target = BattleManager::GetActor(hit.TargetID);
  if (!target || IsAway()) return;  // who vanishes takes his blow along
  if (hit.BulletID > 0)
    BattleManager::AddBullet(hit.BulletID, ShootPos(), target->BodyPos() - ShootPos(), hit);
  else
    target->OnHurt(hit);
}

BuffBase* ActorEnemyBase::AddBuff(int id, DamageData* hit, float seconds) {
  return IsAlive() ? ActorBase::AddBuff(id, hit, seconds) : nullptr;
}

void ActorEnemyBase::Giddy(float duration) { _machine.ForceGoto(EEnemyState::Giddy, {.duration = duration}); }

void ActorEnemyBase::PlayStateAnim() {
  if (const auto* state = _machine.GetState(State())) PlayAnim(state->AnimName(), State() != EEnemyState::Atk);
}

void ActorEnemyBase::SetStateMachine(EEnemyState state) {
  _machine.ForceOutAll();
  _machine.Goto(state);
}

// ---- health

void ActorEnemyBase::SetHp(double hp, double maxHp) {
  ActorBase::SetHp(hp, maxHp);
  if (maxHp <= 0) return;
  _initMaxHp = maxHp;
  OnAttrChange();
}

// It keeps its share of health.
void ActorEnemyBase::OnAttrChange() {
  ActorBase::OnAttrChange();
  const double share = _hpMax > 0 ? _hp / _hpMax : 0;
  _hpMax = (_initMaxHp + GetAttr(EAttr::Hp, false)) * (1 + GetAttr(EAttr::HpBonus));
  _hp = _hpMax * share;
}

void ActorEnemyBase::OnDead(DamageData& hit) {
  _machine.Goto(EEnemyState::Dead);
  PlayDeathEffect();
  _hp = 0;
  hit.Pos = WorldPos();
  PlayAudio(EAudio::EnemyDead);
  if (EnemyQuality() == EEnemyQuality::Boss) {
    PlaySound("blast_big");
    Vibrate();
    BattleRoot::Instance().Shake();
  }
  CreateDropBox();
  ActorBase::OnDead(hit);
}

void ActorEnemyBase::PlayDeathEffect() {
  const std::string& effect = _monsterCfg->DeathEffect;
  constexpr float PUFF = 1, OWN = 3;  // seconds
  PlayWorldEffect(effect.empty() ? "eff_xg_siwang" : effect, WorldPos(),
                  {.duration = effect.empty() ? PUFF : OWN, .isRepeat = true, .interval = 0, .unscaled = true});
  // Its own figure goes back to the pool at once: another one stretches and vanishes in its place.
  const Object* own = object->FindBelow("figure");
  const auto* picture = own ? own->Get<PictureRenderer>() : nullptr;
  if (!picture) return;
  if (Object* fallen = PlayWorldEffect(FallenLook(), own->WorldPosition(), {.duration = .2f, .unscaled = true})) {
    fallen->scale = object->scale * std::abs(own->scale.y);
    fallen->FindBelow("figure")->Get<PictureRenderer>()->SetSprite(picture->sprite);
  }
}

// What it carried. In a level it stays behind in a box.
void ActorEnemyBase::CreateDropBox() {
  if (_createInfo.BoxReward.empty()) return;
  std::vector<RewardShow> rewards = std::exchange(_createInfo.BoxReward, {});
  if (!BattleManager::AgainstDragon()) {
    auto* box = ObjectPool::Get<ActorDropBox>("drop_box", BattleRoot::Instance().EffectRoot);
    if (box) box->Show(std::move(rewards));
    return;
  }
  for (const RewardShow& reward : rewards)
    BattleManager::DropReward(reward.ID, reward.Num, BattleRoot::WorldPosToScreen(WorldPos()), 10);
}

EXPORT_CLASS(ActorEnemyBase)
