#include "battle/core/ActorHome.h"

#include "battle/controller/BattleModeBase.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleRoot.h"
#include "framework/GameEvents.h"

namespace {
constexpr int REVIVE_BUFF = 3020102;
}

void ActorHome::OnInit() {
  ActorBuilding::OnInit();
  _isCanAtk = true;
  _atkActorTypes = {EActorType::Enemy};
  BuffScale = .7f;
}

void ActorHome::ShowBuilding(int id, int insID, int offset, int rotType) {
  ActorBuilding::ShowBuilding(id, insID, offset, rotType);
  const TowerInfoCfg* row = TowerInfoConfig::Get(_buildingCfg->BindID);
  if (!row) return Log::Error("the home {0} has no row {1}", id, static_cast<int>(_buildingCfg->BindID));
  _attr.AddAttr(row->AttrTypes, row->AttrValues, EAttrFrom::Self);
  _targetTypes = 0;
  for (EEnemyType type : row->TargetTypes) _targetTypes |= 1 << static_cast<int>(type);
  BattleManager::BattleMode()->player.Equip(*this);
  const double hp = std::floor(GetAttr(EAttr::Hp));
  SetHp(hp, hp);
  ShowLook(true);
  _isInvincible = false;
  for (int buff : row->Buffs) AddBuff(buff);
}

void ActorHome::ShowLook(bool isWhole) {
  if (goNormal) goNormal->SetActive(isWhole);
  if (goDead) goDead->SetActive(!isWhole);
}

DamageData ActorHome::OnHurt(DamageData hit, std::string_view eff, int soundID) {
  if (_isInvincible) hit.Damage = 0;
  hit = ActorBuilding::OnHurt(std::move(hit), eff, soundID);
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
  ShowLook(false);
}

void ActorHome::Revive() {
  ShowLook(true);
  SetHp(GetHpMax());
  AddBuff(REVIVE_BUFF);
  OnAttrChange();
  PlayWorldEffect("eff_t_fuhuo", WorldPos(), {.unscaled = true});
  Vibrate();
}

EXPORT_CLASS(ActorHome)
