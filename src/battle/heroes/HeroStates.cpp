#include "battle/heroes/HeroStates.h"

#include "battle/core/BattleManager.h"
#include "battle/core/SkillBase.h"
#include "battle/field/BattleActors.h"
#include "battle/run/BattleData.h"
#include "engine/Time.h"

void HeroStateAtk::OnEnter(const HeroOrder& order) {
  const DamageData* hit = order.hit;
  const SkillBase* skill = _role.GetSkill(hit->SkillID);
  const SkillCfg* row = skill ? &skill->Cfg() : nullptr;

  // Up, down or on the run, if there are clips for that.
  std::string anim = row && !row->Anim.empty() ? row->Anim : AnimName();
  const auto prefer = [&](const std::string& other) {
    if (_role.CheckHasAnim(other)) anim = other;
  };
  const ActorBase* target = BattleManager::GetActor(hit->TargetID);
  const glm::vec2 way = target ? target->WorldPos() - _role.WorldPos() : glm::vec2{0, 0};
  if (std::abs(way.y) > std::abs(way.x)) prefer(anim + (way.y > 0 ? "_up" : "_down"));
  if (_role.MoveState() == EMoveState::ManualMove) prefer("walk_" + anim);

  const float length = _role.GetAnimDuration(anim);
  const float seconds = row && row->AnimTime > 0 ? static_cast<float>(row->AnimTime) * .001f : length;
  const float lands = row && row->AtkTime > 0 ? static_cast<float>(row->AtkTime) * .001f : .2f;
  float faster = 1;
  if (const float pace = skill ? skill->GetAttr(EAttr::AtkSpeed, true, true) : 0;
      pace > 0 && anim.find("attack2") == std::string::npos)
    faster = std::max(1.f, seconds * pace);
  _blow.Begin(*hit, seconds / faster, lands / faster);
  _role.PlayAnim(anim, false, false, faster);
}

void HeroStateAtk::OnUpdate() {
  const bool goesOn = _blow.Step(_role);
  if (_role.MoveState() == EMoveState::ManualMove) _role.Walk();
  if (!goesOn) GotoNext();
}

void HeroStateAtkPalsy::OnEnter(const HeroOrder& order) {
  constexpr float BEGINS = .733f, LANDS = .3f, ENDS = .6f;  // seconds; the last one after its duration
  _blow.Begin(*order.hit, order.duration + ENDS, LANDS);
  _role.PlayAnim(AnimName(), false);
  _role.AddAnim("attack_loop", true, BEGINS);
  _role.AddAnim("attack_end", false, order.duration);
}

void HeroStateAtkPalsy::OnUpdate() {
  if (!_blow.Step(_role)) GotoNext();
}

void HeroStateSkill::OnEnter(const HeroOrder& order) {
  _animTime = static_cast<float>(order.skill->AnimTime) * .001f;
  _role.PlayAnim(order.skill->Anim, false);
}

void HeroStateSkill::OnUpdate() {
  _animTime -= GameTime::Delta();
  if (_animTime < 0) GotoNext();
}
