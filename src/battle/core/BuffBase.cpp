#include <limits>

#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/core/classes.h"
#include "battle/run/BattleModule.h"
#include "config/Levels.h"
#include "engine/ObjectPool.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "framework/GameEvents.h"

namespace {
bool Holds(const std::vector<int>& list, int value) { return std::find(list.begin(), list.end(), value) != list.end(); }
}  // namespace

BuffBase::BuffBase(int id) : _cfg(*BuffConfig::Get(id)) {
  _attr.AddAttr(_cfg.AttrTypes, _cfg.AttrValues, EAttrFrom::Buff, id);
  _triggerTimes = _cfg.TriggerTimes < 1 ? std::numeric_limits<int>::max() : _cfg.TriggerTimes;
}

void BuffBase::Init(ActorBase& actor) {
  _actor = &actor;
  AddAttrOf(actor, EBuffTargetType::Buff);
  AddAttrOf(actor, EBuffTargetType::BuffEffectType);
  RegisterEvent();
  CreateEffect();
  OnAttrChange();
}

void BuffBase::AddAttrOf(const ActorBase& actor, EBuffTargetType type) {
  for (const BuffBase* buff : actor.GetBuffListByTarget(ID(), type))
    if (buff != this) _attr.Add(buff->Attr());
}

void BuffBase::AddLayer(DamageData* hit, float) {
  if (++_layer > 1 && !_cfg.IsDisposable && StacksAttr())
    AddAttr(Attribute(_cfg.AttrTypes, _cfg.AttrValues, EAttrFrom::Buff, ID()));
  if (!IsTrigger(ETriggerType::OnAdd)) return;
  if (const ActorBase* attacker = hit ? BattleManager::GetActor(hit->AttackID) : nullptr) {
    AddAttrOf(*attacker, EBuffTargetType::Buff);
    AddAttrOf(*_actor, EBuffTargetType::BuffEffectType);
    OnAttrChange();
  }
  OnTrigger(hit);
}

void BuffBase::OnTrigger(DamageData* hit) {
  if (!IsReady(hit)) return;
  --_triggerTimes;
  if (const float seconds = Lasts(); seconds > 0) LastFor(seconds);
  Work(hit);
}

void BuffBase::Step() {
  Update();
  if (_isOver || _timeLeft <= 0) return;
  _timeLeft -= GameTime::Delta();
  if (_timeLeft < 0) End();
}

void BuffBase::End() {
  if (!_isOver) _actor->RemoveBuff(ID());
}

void BuffBase::Release() {
  _isOver = true;
  life.End();
  HideEffect();
}

void BuffBase::CreateEffect() { ShowEffect(_actor->body, _actor->BuffScale); }

void BuffBase::ShowEffect(glm::vec2 at, float scale) {
  HideEffect();
  if (!_cfg.Effect.empty()) _eff = _actor->HangEffect(_cfg.Effect, at, scale);
}

void BuffBase::HideEffect() {
  ObjectPool::Release(_eff.Get());
  _eff = {};
}

// ---- triggers

bool BuffBase::IsTrigger(ETriggerType type) const {
  if (type != _cfg.TriggerType) return false;
  const int odds =
      static_cast<int>(std::floor((1 + GetAttr(EAttr::TriggerOdds)) * static_cast<float>(_cfg.TriggerOdds)));
  return (odds >= 100 || Random::Rules().Int(0, 100) < odds) && _triggerTimes > 0;
}

bool BuffBase::CheckTriggerCondition(const DamageData& hit) const {
  for (std::size_t i = 0; i < std::min(_cfg.TriggerCondition.size(), _cfg.Conditions.size()); ++i) {
    const int value = _cfg.Conditions[i];
    const ActorBase* target = BattleManager::GetActor(hit.TargetID);
    const ActorBase* subject = _cfg.TargetType == EBuffTargetType::Target ? target : _actor;
    const double percent = subject ? std::nearbyint(subject->HpPercent() * 100) : 0;
    switch (_cfg.TriggerCondition[i]) {
      case EBuffTriggerCondition::HpHigher:
        if (percent < value) return false;
        break;
      case EBuffTriggerCondition::HpBelow:
        if (percent > value) return false;
        break;
      case EBuffTriggerCondition::QualityLow: {
        const bool isEnemy = target && target->ActorType() == EActorType::Enemy;
        if (!target || (isEnemy && static_cast<int>(MonsterConfig::Get(target->CfgID())->Quality) >= value))
          return false;
        break;
      }
      case EBuffTriggerCondition::WaveComplete:
        if (const BattleData* run = BattleModule::Instance().Data(); !run || run->Wave <= value) return false;
        break;
      case EBuffTriggerCondition::None: break;
    }
  }
  return true;
}

bool BuffBase::IsEffect(int id, EBuffTargetType type) const {
  if (type != _cfg.TargetType) return false;
  if (type == EBuffTargetType::BuffEffectType) {
    const BuffCfg* buff = BuffConfig::Get(id);
    return buff && buff->EffectType != EBuffEffectType::None &&
           Holds(_cfg.TargetIDs, static_cast<int>(buff->EffectType));
  }
  if (type == EBuffTargetType::SkillType) {
    const SkillCfg* skill = SkillConfig::Get(id);
    return skill && std::any_of(skill->Types.begin(), skill->Types.end(),
                                [&](ESkillType kind) { return Holds(_cfg.TargetIDs, static_cast<int>(kind)); });
  }
  return Holds(_cfg.TargetIDs, id) || Holds(_cfg.TargetIDs, -1);
}

void BuffBase::Hear(DamageData& hit) {
  // Not of hits that it causes itself, or each would call the next. Who falls by them counts.
  if (_isTriggering && _cfg.TriggerType != ETriggerType::OnTargetDead) return;
  if (!Concerns(hit) || !IsTrigger(_cfg.TriggerType)) return;
  if (_cfg.TriggerType == ETriggerType::OnWillDead) {
    hit.DamageExtra = 0;
    hit.Damage = std::max(0., _actor->Hp() - 2);
  }
  _isTriggering = true;
  OnTrigger(&hit);
  _isTriggering = false;
}

bool BuffBase::Concerns(const DamageData& hit) const {
  const auto isOwn = [this](int insID) { return insID == _actor->InsID(); };
  const auto names = [this](int id) { return Holds(_cfg.TriggerIDs, id); };
  const bool isAny = _cfg.TriggerIDs.empty();
  switch (_cfg.TriggerType) {
    case ETriggerType::OnHit: return isOwn(hit.AttackID) && (isAny || names(hit.SkillID)) && CheckTriggerCondition(hit);
    case ETriggerType::OnHurt: return isOwn(hit.TargetID) && CheckTriggerCondition(hit);
    case ETriggerType::OnEnemyHurt: {
      const ActorBase* target = BattleManager::GetActor(hit.TargetID);
      return target && target->ActorType() == EActorType::Enemy && CheckTriggerCondition(hit);
    }
    case ETriggerType::OnBulletHit: {
      const SkillCfg* skill = isAny ? SkillConfig::Get(hit.SkillID) : nullptr;
      const bool isBullet = skill && std::count(skill->Types.begin(), skill->Types.end(), ESkillType::Bullet) > 0;
      return (isBullet || names(hit.BulletID)) && CheckTriggerCondition(hit);
    }
    case ETriggerType::OnWillDead:
      return isOwn(hit.TargetID) && _actor->Hp() - hit.Damage - hit.DamageExtra < 1 && CheckTriggerCondition(hit);
    case ETriggerType::OnTargetDead: return isOwn(hit.AttackID);
    case ETriggerType::OnSelfDead:
    case ETriggerType::OnSelfHide: return isOwn(hit.TargetID);
    case ETriggerType::OnCreateDamage: return isOwn(hit.AttackID) && (isAny || names(hit.SkillID));
    case ETriggerType::OnSkillStart: return names(hit.SkillID) || (isAny && _actor->GetSkill(hit.SkillID));
    case ETriggerType::OnDoSkill:
    case ETriggerType::OnSkillEnd:
    case ETriggerType::OnDamage:
    case ETriggerType::OnChangeTime:
    case ETriggerType::OnAccDamageCount: return names(hit.SkillID);
    case ETriggerType::OnBulletHide: return names(hit.BulletID);
    case ETriggerType::OnCriticalDamage: return hit.DamageType == EDamageType::Cri;
    default: return false;
  }
}

void BuffBase::RegisterEvent() {
  const ETriggerType kind = _cfg.TriggerType;
  const auto onHit = [this](DamageData& hit) { Hear(hit); };
  switch (kind) {
    case ETriggerType::OnEnemyHurt:
    case ETriggerType::OnBulletHit: return BattleEvent::AddEvent<EBattleEvent::OnHurt>(life, onHit);
    case ETriggerType::OnTargetDead: return BattleEvent::AddEvent<EBattleEvent::OnDead>(life, onHit);
    case ETriggerType::OnSelfDead: return BattleEvent::AddEvent<EBattleEvent::OnDeadBefore>(life, onHit);
    case ETriggerType::OnSelfHide: return BattleEvent::AddEvent<EBattleEvent::OnActorHide>(life, onHit);
    case ETriggerType::OnCreateDamage: return BattleEvent::AddEvent<EBattleEvent::OnCreateDamage>(life, onHit);
    case ETriggerType::OnSkillStart: return BattleEvent::AddEvent<EBattleEvent::SkillStart>(life, onHit);
    case ETriggerType::OnDoSkill: return BattleEvent::AddEvent<EBattleEvent::DoSkill>(life, onHit);
    case ETriggerType::OnSkillEnd: return BattleEvent::AddEvent<EBattleEvent::SkillEnd>(life, onHit);
    case ETriggerType::OnChangeTime: return BattleEvent::AddEvent<EBattleEvent::OnChangeTime>(life, onHit);
    case ETriggerType::OnAccDamageCount: return BattleEvent::AddEvent<EBattleEvent::OnAccDamageCount>(life, onHit);
    case ETriggerType::OnBulletHide: return BattleEvent::AddEvent<EBattleEvent::OnBulletHide>(life, onHit);
    case ETriggerType::OnDamage:
    case ETriggerType::OnCriticalDamage: return BattleEvent::AddEvent<EBattleEvent::OnDamage>(life, onHit);

    case ETriggerType::OnHpChange:  // its share of health fell below the row's in this very change
      return BattleEvent::AddEvent<EBattleEvent::OnHpChange>(
          life, [this](DamageData& hit, double after, double before) {
            if (hit.TargetID != _actor->InsID() || _cfg.Conditions.empty()) return;
            const double limit = _actor->GetHpMax() * _cfg.Conditions[0] / 100;
            if (after < limit && limit <= before && IsTrigger(ETriggerType::OnHpChange)) OnTrigger(&hit);
          });
    case ETriggerType::OnCross:
      return BattleEvent::AddEvent<EBattleEvent::OnCross>(life, [this](int enemy) {
        if (enemy == _actor->InsID() && IsTrigger(ETriggerType::OnCross)) OnTrigger(nullptr);
      });
    case ETriggerType::InRange:
      BattleEvent::AddEvent<EBattleEvent::EnterRange>(life, [this](int owner, int enemy) {
        if (owner != _actor->InsID() || !IsTrigger(ETriggerType::InRange)) return;
        OnTrigger(nullptr);
        OnEnterRange(enemy);
      });
      return BattleEvent::AddEvent<EBattleEvent::EnterRangeOut>(life, [this](int owner, int enemy) {
        if (owner == _actor->InsID()) OnOutRange(enemy);
      });
    case ETriggerType::OnControl:
      return BattleEvent::AddEvent<EBattleEvent::OnControl>(life, [this](int actor, int control) {
        const bool isIt = actor == _actor->InsID() && Holds(_cfg.TargetIDs, control);
        if (isIt && IsTrigger(ETriggerType::OnControl)) OnTrigger(nullptr);
      });
    case ETriggerType::OnWaveComplete:
      return GlobalEvent::AddEvent<EGameEvent::BattleWaveComplete>(life, [this](int, int wave) {
        const bool isIt = _cfg.TriggerIDs.empty() || _cfg.TriggerIDs[0] == wave;
        if (isIt && IsTrigger(ETriggerType::OnWaveComplete)) OnTrigger(nullptr);
      });
    default: return;  // OnHit, OnHurt and OnWillDead come from the actor, OnAdd from AddLayer
  }
}

// ---- numbers

float BuffBase::GetAttr(EAttr type, bool useBonus, bool addActor) const {
  return _attr.GetAttr(type, useBonus) + (addActor ? _actor->GetAttr(type, useBonus) : 0);
}
int BuffBase::GetAttrInt(EAttr type, bool useBonus, bool addActor) const {
  return _attr.GetAttrInt(type, useBonus) + (addActor ? _actor->GetAttrInt(type, useBonus) : 0);
}

EXPORT_BUFF(BuffBase)
