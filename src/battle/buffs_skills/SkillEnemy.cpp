#include "battle/buffs_skills/classes.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "engine/Time.h"

// An enemy strikes whom it stopped for.
class SkillEnemy final : public SkillBase {
 public:
  using SkillBase::SkillBase;

  void Update() override {
    if (static_cast<ActorEnemyBase*>(_actor)->State() != EEnemyState::Idle) return;
    _cdTime -= GameTime::Delta();
    if (_cdTime < 0) DoSkill();
  }

  void DoSkill() override {
    SkillBase::DoSkill();
    std::optional<DamageData> hit = CreateDamage();
    if (!hit) return;
    BattleEvent::DispatchEvent<EBattleEvent::SkillStart>(*hit);
    _actor->Attack(*hit);
    if (!Cfg().Effect.empty())
      PlayWorldEffect(Cfg().Effect, _actor->WorldPos(), {.isRepeat = true, .order = 1, .interval = .1f});
    BattleEvent::DispatchEvent<EBattleEvent::DoSkill>(*hit);
  }
};
EXPORT_SKILL(SkillEnemy)
