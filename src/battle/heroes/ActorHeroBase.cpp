#include "battle/heroes/ActorHeroBase.h"

#include "battle/enemies/ActorEnemyBase.h"
#include "config/Heroes.h"
#include "framework/GameEvents.h"

void ActorHeroBase::Show(int cfgID, int insID, glm::vec2 pos, float rot) {
  _actorType = EActorType::Hero;
  _cfg = RoleConfig::Get(cfgID);
  BuffScale = static_cast<float>(_cfg->BuffScale) * .01f;
  HpBarScale = static_cast<float>(_cfg->HpBarScale) * .01f;
  ActorBase::Show(cfgID, insID, pos, rot);
  _startPos = pos;
  _targetTypes = 0;
  for (EEnemyType type : _cfg->Target) _targetTypes |= 1 << static_cast<int>(type);
  _moveSpeed = static_cast<float>(_cfg->Speed) * .01f;
  SetScale(static_cast<float>(_cfg->Scale) * .01f);
  GlobalEvent::DispatchEvent<EGameEvent::BattleHeroCreate>(cfgID);
}

EXPORT_CLASS(ActorHeroBase)
