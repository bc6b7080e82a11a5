#include "battle/buffs_skills/classes.h"
#include "battle/controller/BattleWaves.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "engine/Random.h"
#include "engine/Task.h"

// Buffs that put others on the board.
namespace {
constexpr float ROUND = .2f;  // seconds between two of a row
glm::vec2 Beside(const ActorBase& actor) { return actor.WorldPos() + glm::vec2{Random::Rules().Float(-.15f, .15f), 0}; }
}  // namespace

// The units of its row for a tower, SummonNumber times.
class BuffSummon final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void OnTrigger(DamageData* hit) override {
    BuffBase::OnTrigger(hit);
    Start(life, DoSummon());
  }

 private:
  Task<> DoSummon() {
    for (int left = GetAttrInt(EAttr::SummonNumber); left > 0; --left) {
      for (int unit : Cfg().Args) BattleManager::CreateSummon(unit, GetActor()->InsID(), Beside(*GetActor()));
      co_await Seconds(ROUND);
    }
  }
};
EXPORT_BUFF(BuffSummon)
