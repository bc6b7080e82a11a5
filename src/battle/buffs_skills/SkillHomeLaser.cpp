#include <glm/geometric.hpp>

#include "battle/buffs_skills/SkillTower.h"
#include "battle/buildings/ActorHomeTower.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/core/classes.h"
#include "battle/field/BattleActors.h"
#include "engine/Random.h"

// Now and then the double cannon sweeps a beam across its target in place of somebody's shot, and leaves a unit there.
// Args: the skill whose shot it replaces, the chance in percent, a pause in milliseconds, how far it sweeps to either
// side in hundredths, and the unit.
class SkillHomeLaser final : public SkillTower {
 public:
  using SkillTower::SkillTower;
  void Init(ActorBase& actor) override {
    SkillTower::Init(actor);
    BattleEvent::AddEvent<EBattleEvent::SkillStart>(life, [this](DamageData& hit) {
      const std::vector<int>& args = Cfg().Args;
      if (_remainingCd > 0 || hit.SkillID != args[0] || Random::Rules().Int(0, 100) >= args[1]) return;
      hit.Interrupted = true;
      DoSkill();
    });
  }
  void Update() override { _remainingCd = std::max(0.f, _remainingCd - GameTime::Delta()); }
  void DoSkill() override {
    std::optional<DamageData> hit = CreateDamage();
    if (!hit) return;
    _remainingCd = static_cast<float>(Cfg().Args[2]) * .001f;
    Start(life, DoShoot(*hit));
  }

 private:
  Task<> DoShoot(DamageData hit) {
    auto& cannon = *static_cast<ActorHomeTowerDouble*>(_actor);
    BattleEvent::DispatchEvent<EBattleEvent::SkillStart>(hit);
    hit.Pass = 999;
    if (const ActorBase* target = cannon.GetTarget()) {
      const glm::vec2 start = cannon.shootPosMiddle->WorldPosition(), end = target->BodyPos();
      const float distance = glm::distance(start, end);
      const BulletCfg* bullet = BulletConfig::Get(hit.BulletID);
      if (bullet && distance > 0)
        cannon.Scan((end - start) / distance, distance, static_cast<float>(Cfg().Args[3]) * .01f,
                    static_cast<float>(bullet->Speed) * .01f);
      BattleManager::AddBullet(hit.BulletID, start, cannon.Dir(), hit);
      BattleManager::CreateSummon(Cfg().Args[4], cannon.InsID(), end);
    }
    while (cannon.IsScanning()) co_await NextFrame();
    BattleEvent::DispatchEvent<EBattleEvent::DoSkill>(hit);
  }

  float _remainingCd = 0;
};
EXPORT_SKILL(SkillHomeLaser)
