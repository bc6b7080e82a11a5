#include "battle/towers/ActorTowerSummonBase.h"

#include <glm/geometric.hpp>
#include <limits>

#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTowerSummoner.h"
#include "battle/towers/SummonStates.h"
#include "config/Levels.h"
#include "engine/Clips.h"
#include "engine/Random.h"
#include "engine/Time.h"

namespace {
constexpr float CHECK_INTERVAL = .2f;
constexpr float FLAG_SPREAD = .2f;  // of a cell: the units of one flag stand apart
constexpr float SMALLEST = .2f;     // as it comes out
}  // namespace

void ActorTowerSummonBase::Show(int cfgID, int insID, glm::vec2 pos, float rot) {
  _actorType = EActorType::TowerSummon;
  _cfg = MonsterConfig::Get(cfgID);
  BuffScale = static_cast<float>(_cfg->BuffScale) * .01f;
  HpBarScale = static_cast<float>(_cfg->HpBarScale) * .01f;
  ActorBase::Show(cfgID, insID, pos, rot);
  _attr.AddAttr(_cfg->AttrTypes, _cfg->AttrValues, EAttrFrom::Buff);
  _enemyType = _cfg->Type;
  _ifWaveClean = _cfg->IfWaveClean;
  _moveSpeed = static_cast<float>(_cfg->Speed) * .01f;
  _parent = {};
  _ofParent.Clear();
  _target = {};
  _checkTargetTime = 0;
  _duration = 0;
  _outTime = 0;
  _fullSize = static_cast<float>(_cfg->Scale) * .01f;
  CreateStateMachine();
  CreateSkills();
  CreateBuffs();
}

void ActorTowerSummonBase::TakeNumbers(const ActorBase& parent) {
  _attr.Remove(_ofParent);
  _ofParent.Clear();
  for (AttributeData data : parent.Attr().ListAttr()) {
    data.From = EAttrFrom::Buff;
    data.FromID = parent.InsID();  // so that exactly this is taken back
    _ofParent.Add(data);
  }
  _attr.Add(_ofParent);
  _further = 1 + GetAttr(EAttr::AtkRangeBonus);
  _atkRange = static_cast<float>(_cfg->Distance) * .01f * _further;
  _alertRange = static_cast<float>(_cfg->AlertDistance) * .01f * _further;
}

void ActorTowerSummonBase::InitSummon(int parent, double initHp) {
  _parent = BattleManager::GetActor(parent);
  ActorBase* owner = _parent.Get();
  if (!owner) return BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(InsID());
  TakeNumbers(*owner);
  _targetTypes = owner->TargetTypes();
  _hpMax = std::floor(GetAttr(EAttr::Hp));
  _hp = initHp > 0 ? initHp : _hpMax;
  _duration = GetAttr(EAttr::Duration);
  _flagPos = WorldPos();  // where it stays, unless a tower sends it elsewhere
  const auto* tower = dynamic_cast<const ActorTower*>(owner);
  if (tower) {
    const glm::vec2 aside{Random::Rules().Float(-FLAG_SPREAD, FLAG_SPREAD),
                          Random::Rules().Float(-FLAG_SPREAD, FLAG_SPREAD)};
    _flagPos = GetGridRectByIndex(tower->FlagIndex()).Centre() + aside * GRID_SIZE;
    _machine.Goto(ETowerSummonState::Move, {.to = _flagPos});
  }
  _quality = tower ? tower->Quality() : static_cast<int>(_cfg->Quality);
  const std::string skin = fmt::format("skin_{}", std::clamp(_quality, 1, 5) - 1);
  if (Clips* body = object->GetBelow<Clips>(); body && body->HasSkin(skin)) body->SetSkin(skin);
  OnAttrChange();
  if (const auto* summoner = dynamic_cast<const ActorTowerSummoner*>(tower); summoner && initHp < 0)
    for (int buff : summoner->SummonBuff()) AddBuff(buff);
}

void ActorTowerSummonBase::CreateStateMachine() {
  _machine.Begin<TowerSummonStateIdle, TowerSummonStateAtk, TowerSummonStateMove>(*this);
}
void ActorTowerSummonBase::CreateSkills() {
  for (int skill : _cfg->Skills) AddSkill(skill);
}
void ActorTowerSummonBase::CreateBuffs() {
  for (int buff : _cfg->Buffs) AddBuff(buff);
}

void ActorTowerSummonBase::OnFrame() {
  if (_outTime < _outDuration) {
    _outTime += GameTime::Delta();
    const float size = _fullSize * (SMALLEST + (1 - SMALLEST) * std::min(1.f, _outTime / _outDuration));
    object->scale = {std::copysign(size, object->scale.x), size};
  }
  ActorBase::OnFrame();
}

void ActorTowerSummonBase::Hide() {
  _machine.ForceOutAll();
  ActorBase::Hide();
}

void ActorTowerSummonBase::OnDead(DamageData& hit) {
  PlayWorldEffect("eff_xg_siwang", WorldPos(), {.isRepeat = true, .interval = 0, .unscaled = true});
  ActorBase::OnDead(hit);
}

void ActorTowerSummonBase::SetPos(glm::vec2 pos) {
  ActorBase::SetPos(pos);
  if (CurDir().x != 0) SetFlip(CurDir().x > 0);
}
void ActorTowerSummonBase::SetFlip(bool right) { object->scale.x = std::copysign(object->scale.x, right ? 1.f : -1.f); }
void ActorTowerSummonBase::LookAtHole() { SetFlip(BattleManager::Map().GetNearHole(WorldPos()).x > WorldPos().x); }

void ActorTowerSummonBase::OnUpdate() {
  _machine.Update();
  if (_duration <= 0) return;
  _duration -= GameTime::Delta();
  if (_duration <= 0) BattleEvent::DispatchEvent<EBattleEvent::RemoveActor>(InsID());
}

bool ActorTowerSummonBase::CanDoSkill() const { return _parent && _parent->CanDoSkill(); }

void ActorTowerSummonBase::CheckTarget() {
  _target = FindOnRoad(WorldPos(), _atkRange);
  if (!_target) _target = FindOnRoad(WorldPos(), _alertRange);
}

ActorEnemyBase* ActorTowerSummonBase::FindOnRoad(glm::vec2 from, float range) const {
  ActorEnemyBase* found = nullptr;
  float nearest = std::numeric_limits<float>::infinity();
  for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.InDistance(from, range, _targetTypes)) {
    const int state = BattleManager::Map().GetGridStateByPos(enemy->WorldPos());
    const float distance = glm::distance(enemy->WorldPos(), WorldPos());
    if (state < GRID_OPEN_END || state >= GRID_HOME || distance >= nearest) continue;
    found = enemy;
    nearest = distance;
  }
  return found;
}

void ActorTowerSummonBase::TakeOwnTargets() {
  _targetTypes = 0;
  for (EEnemyType type : _cfg->TargetTypes) _targetTypes |= 1 << static_cast<int>(type);
}

ActorEnemyBase* ActorTowerSummonBase::GetTargetInAlert() {
  if (GameTime::Now() >= _checkTargetTime) {
    _checkTargetTime = GameTime::Now() + CHECK_INTERVAL;
    CheckTarget();
  }
  ActorEnemyBase* target = _target.Get();
  return target && target->IsAlive() ? target : nullptr;
}

ActorBase* ActorTowerSummonBase::GetTarget() {
  ActorEnemyBase* target = GetTargetInAlert();
  return target && glm::distance(target->WorldPos(), WorldPos()) < _atkRange ? target : nullptr;
}

void ActorTowerSummonBase::Attack(const DamageData& hit) { _machine.Goto(ETowerSummonState::Atk, {.hit = &hit}); }

void ActorTowerSummonBase::DoAttack(const DamageData& hit) {
  ActorEnemyBase* target = _target.Get();
  if (!target) return;
  if (hit.BulletID < 1) {
    target->OnHurt(hit);
    return;
  }
  _dir = target->BodyPos() - WorldPos();
  BattleManager::AddBullet(hit.BulletID, ShootPos(), _dir, hit);
}

// The player sees that somebody cares for it, also if it is quite well.
void ActorTowerSummonBase::AddHp(double add, std::string_view eff) {
  ActorBase::AddHp(add, eff);
  PlayWorldEffect("eff_heal", WorldPos());
}

void ActorTowerSummonBase::OnTargetHurt(const DamageData& hit) {
  ActorBase::OnTargetHurt(hit);
  if (const auto* tower = dynamic_cast<const ActorTower*>(Parent()))
    BattleModule::Instance().RecordDamage(tower->TowerID(), hit.Damage + hit.DamageExtra);
}

EXPORT_CLASS(ActorTowerSummonBase)
