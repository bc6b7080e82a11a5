#include "battle/buildings/ActorHome.h"

#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/core/BuffBase.h"
#include "battle/core/PlayerSide.h"
#include "battle/core/SkillBase.h"
#include "battle/run/BattleModule.h"
#include "engine/Clips.h"
#include "framework/DelayTimer.h"
#include "framework/EffectManager.h"
#include "framework/GameEvents.h"

namespace {
constexpr int REVIVE_BUFF = 3020102;
constexpr float FALL_TIME = 1;   // seconds until the ruin is seen
constexpr float CRUSH_TIME = 1;  // and until a broken shield is gone
}  // namespace

void ActorHome::OnInit() {
  ActorBuilding::OnInit();
  _isCanAtk = true;
  _atkActorTypes = {EActorType::Enemy};
  BuffScale = .7f;
  if (goRange) _rangeScale = goRange->scale.x;
}

void ActorHome::ShowBuilding(int id, int insID, int offset, int rotType) {
  ActorBuilding::ShowBuilding(id, insID, offset, rotType);
  const TowerInfoCfg* row = TowerInfoConfig::Get(_buildingCfg->BindID);
  if (!row) return Log::Error("the home {0} has no row {1}", id, static_cast<int>(_buildingCfg->BindID));
  _isInvincible = false;
  _targetTypes = 0;
  for (EEnemyType type : row->TargetTypes) _targetTypes |= 1 << static_cast<int>(type);
  _attr.AddAttr(row->AttrTypes, row->AttrValues, EAttrFrom::Self);
  for (std::size_t i = 0; i < homeTowers.size(); ++i)
    homeTowers[i]->BindHome(*this, i < row->Skills.size() ? row->Skills[i] : 0);
  BattleManager::Player().EquipHome(*this);
  const BattleData* run = BattleModule::Instance().Data();
  if (const BuffCfg* revival = BuffConfig::Get(REVIVE_BUFF))
    for (int times = run ? run->ReviveTimes : 0; times > 0; --times)
      AddAttr(KeptOf(Attribute(revival->AttrTypes, revival->AttrValues, EAttrFrom::Buff)));
  const double hp = std::floor(GetAttr(EAttr::Hp));
  SetHp(hp, hp);
  for (int buff : row->Buffs) AddBuff(buff);
  if (const auto& ground = BattleRoot::Instance().sprMap)  // a piece of road lies in it, which goes on outside
    for (Sprite* yard : yards) yard->colour = ground->colour;
  ShowLook(true);
  SetRange();
  ShowRange(false);
}

void ActorHome::Hide() {
  for (ActorHomeTower* tower : homeTowers) tower->Hide();
  EffectManager::FreeEffect(_shieldEffect.Get());
  _shieldLeaves.End();
  ActorBuilding::Hide();
}

void ActorHome::ShowLook(bool isWhole) {
  if (goNormal) goNormal->SetActive(isWhole);
  if (goDead) goDead->SetActive(!isWhole);
}

// ---- hits

void ActorHome::WardOff(DamageData& hit) {
  if (_isInvincible) hit.Damage = hit.DamageExtra = 0;
}

DamageData ActorHome::OnHurt(DamageData hit, std::string_view eff, int soundID) {
  const double shield = Shield();
  hit = ActorBuilding::OnHurt(std::move(hit), eff, soundID);
  if (shield > 0 && Shield() <= 0) ShieldCrush();
  ShowHpBar();
  GlobalEvent::DispatchEvent<EGameEvent::BattleHomeHurt>(hit);
  if (hit.Damage > 0) {
    BattleRoot::Instance().Shake();
    Vibrate();
  }
  return hit;
}

void ActorHome::OnDead(DamageData& hit) {
  ActorBuilding::OnDead(hit);
  PlayWorldEffect("eff_zt_siwang", WorldPos(), {.duration = 2, .unscaled = true});
  PlayAudio(EAudio::HomeDead);
  DelayTimer::Add(life, FALL_TIME, true, [this] { ShowLook(Hp() >= 1); });
}

void ActorHome::Revive() {
  ShowLook(true);
  SetHp(GetHpMax());
  AddBuff(REVIVE_BUFF);
  OnAttrChange();
  PlayWorldEffect("eff_t_fuhuo", WorldPos(), {.unscaled = true});
  Vibrate();
}

Attribute ActorHome::KeptOf(const Attribute& revival) {
  Attribute kept;
  for (const AttributeData& data : revival.ListAttr())
    if (data.Type == EAttr::CriOdds || data.Type == EAttr::AtkSpeedBonus || data.Type == EAttr::AtkBonus)
      kept.Add(data);
  return kept;
}

// ---- the shield

void ActorHome::AddShield(double add) {
  const double before = Shield();
  ActorBuilding::AddShield(add);
  if (before > 0 || Shield() <= 0) return;
  _shieldLeaves.End();
  if (!_shieldEffect) _shieldEffect = EffectManager::GetEffect("eff_zjd_buff_hudun", object);
  Clips* clips = _shieldEffect ? _shieldEffect->GetBelow<Clips>() : nullptr;
  if (!clips) return;
  clips->Play("Show");
  clips->Then("daiji", true);
}

void ActorHome::SetShield(double shield) {
  if (shield > Shield()) return AddShield(shield - Shield());
  _shield = shield;
  if (shield <= 0) EffectManager::FreeEffect(_shieldEffect.Get());
}

void ActorHome::ShieldCrush() {
  if (!_shieldEffect) return;
  if (Clips* clips = _shieldEffect->GetBelow<Clips>()) clips->Play("Crush");
  DelayTimer::Add(_shieldLeaves, CRUSH_TIME, false, [this] { EffectManager::FreeEffect(_shieldEffect.Get()); });
}

// ---- its cannons

void ActorHome::OnAttrChange() {
  ActorBuilding::OnAttrChange();
  for (ActorHomeTower* tower : homeTowers) tower->UpdateAttribute(Attr());
  for (const auto& buff : GetAllBuff()) buff->OnAttrChange();
  SetRange();
}

SkillBase* ActorHome::GetSkill(int id, bool) {
  for (ActorHomeTower* tower : homeTowers)
    if (SkillBase* skill = tower->GetSkill(id)) return skill;
  return ActorBuilding::GetSkill(id);
}

std::vector<SkillBase*> ActorHome::GetAllSkills() const {
  std::vector<SkillBase*> all;
  for (const ActorHomeTower* tower : homeTowers)
    for (SkillBase* skill : tower->GetAllSkills()) all.push_back(skill);
  return all;
}

ActorHomeTowerDouble* ActorHome::DoubleTower() const {
  for (ActorHomeTower* tower : homeTowers)
    if (auto* found = dynamic_cast<ActorHomeTowerDouble*>(tower)) return found;
  return nullptr;
}

void ActorHome::SetRange() {
  if (goRange) goRange->scale = glm::vec2(GetAttr(EAttr::AtkRange) * _rangeScale);
}

void ActorHome::ShowRange(bool show) {
  if (goRange) goRange->SetActive(show);
}

EXPORT_CLASS(ActorHome)
