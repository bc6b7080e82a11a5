#include "battle/field/ActorWall.h"

#include "battle/core/BattleLook.h"
#include "engine/Time.h"

// It is drawn upright, whichever way the road runs.
void ActorWall::Show(int cfgID, int insID, glm::vec2 pos, float) {
  _actorType = EActorType::Wall;
  ActorBase::Show(cfgID, insID, pos);
  _seconds = 0;
  PlayWorldEffect("eff_jn_dunpai_out", pos, {.isRepeat = true, .interval = 0, .unscaled = true});
}

void ActorWall::InitDataWall(double hp, float seconds, const DamageData& hit) {
  _seconds = seconds;
  _damage = hit;
  SetHp(hp, hp);
}

void ActorWall::OnUpdate() {
  if (_seconds <= 0) return;
  _seconds = std::max(0.f, _seconds - GameTime::Delta());
  if (_seconds > 0) return;
  _damage.TargetID = InsID();
  OnDead(_damage);
}

void ActorWall::Hide() {
  const glm::vec2 pos = WorldPos();
  ActorBase::Hide();
  PlayWorldEffect("eff_jn_dunpai_death", pos, {.isRepeat = true, .interval = 0, .unscaled = true});
}

EXPORT_CLASS(ActorWall)
