#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/core/classes.h"
#include "engine/Random.h"

SkillBase::SkillBase(int id) : _cfg(*SkillConfig::Get(id)) {
  _attr.AddAttr(_cfg.AttrTypes, _cfg.AttrValues, EAttrFrom::Skill);
}

void SkillBase::Init(ActorBase& actor) {
  _actor = &actor;
  for (EBuffTargetType type : {EBuffTargetType::Skill, EBuffTargetType::SkillType})
    for (const BuffBase* buff : actor.GetBuffListByTarget(ID(), type)) _attr.Add(buff->Attr());
  OnAttrChange();
}

void SkillBase::OnAttrChange() { _cdMax = std::max(.1f, GetAttr(EAttr::CoolDown)); }

void SkillBase::DoSkill() {
  const float least = GetAttr(EAttr::RangMin), most = GetAttr(EAttr::RangMax);
  const bool varies = std::abs(least) > .0001f || std::abs(most) > .0001f;
  _cdTime = _cdMax + (varies ? Random::Rules().Float(least, most) : 0);
}

void SkillBase::CountDown() {
  _cdTime -= GameTime::Delta();
  if (_cdTime < 0) DoSkill();
}

bool SkillBase::Cast(DamageData& hit) {
  BattleEvent::DispatchEvent<EBattleEvent::SkillStart>(hit);
  if (hit.Interrupted) return false;
  _actor->Attack(hit);
  BattleEvent::DispatchEvent<EBattleEvent::DoSkill>(hit);
  return true;
}

// ---- hits

DamageData SkillBase::NewDamage() const {
  DamageData hit{.AttackID = _actor->InsID(),
                 .SkillID = ID(),
                 .TargetTypes = _actor->TargetTypes(),
                 .BulletID = _cfg.Bullet,
                 .Continue = GetAttrInt(EAttr::Continue, true, true),
                 .Pos = _actor->WorldPos()};
  const float damage =
      _actor->GetDamage() * static_cast<float>(_cfg.Ratio) * .01f + static_cast<float>(GetAttrInt(EAttr::Atk));
  hit.Damage = std::floor(std::max(1.f, damage));
  return hit;
}

DamageData SkillBase::CreateNoTargetDamage() {
  DamageData hit = NewDamage();
  BattleEvent::DispatchEvent<EBattleEvent::OnCreateDamage>(hit);
  return hit;
}

std::optional<DamageData> SkillBase::CreateDamage() {
  const ActorBase* target = _actor->GetTarget();
  if (!target) return std::nullopt;
  DamageData hit = CreateNoTargetDamage();
  hit.TargetID = target->InsID();
  hit.Pos = target->BodyPos();
  if (const float share = GetAttr(EAttr::DamageByMaxHp, true, true); share > 0)
    hit.Damage = ShareOf(target->GetHpMax(), share);
  RollCritical(hit);
  return hit;
}

float SkillBase::GetCri() const {
  const float odds = _actor->GetAttr(EAttr::CriOdds);
  if (odds <= 0 || odds * 10000 <= static_cast<float>(Random::Rules().Int(0, 10000))) return 0;
  const float times = _actor->GetAttr(EAttr::CriDamage);
  return times < .01f ? 1.5f : times;
}

void SkillBase::OnTargetHurt(const DamageData& hit) {
  if (_cfg.BuffTrigger.empty() || _cfg.BuffTarget.size() != _cfg.BuffTrigger.size()) return;
  DamageData cause = CreateNoTargetDamage();
  for (std::size_t i = 0; i < _cfg.BuffTrigger.size(); ++i) {
    if (_cfg.BuffTarget[i] == ESkillBuffAddType::Target)
      BattleManager::AddBuff(_cfg.BuffTrigger[i], hit.TargetID, cause);
    else if (_cfg.BuffTarget[i] == ESkillBuffAddType::Self)
      _actor->AddBuff(_cfg.BuffTrigger[i], &cause);
  }
}

// ---- numbers

float SkillBase::GetAttr(EAttr type, bool useBonus, bool addActor) const {
  return _attr.GetAttr(type, useBonus) + (addActor ? _actor->GetAttr(type, useBonus) : 0);
}
int SkillBase::GetAttrInt(EAttr type, bool useBonus, bool addActor) const {
  return _attr.GetAttrInt(type, useBonus) + (addActor ? _actor->GetAttrInt(type, useBonus) : 0);
}

EXPORT_SKILL(SkillBase)
