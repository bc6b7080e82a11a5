#include <glm/geometric.hpp>

#include "battle/board/BattleMap.h"
#include "battle/buildings/BattleBuildings.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "battle/core/classes.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/towers/ActorTower.h"
#include "engine/Task.h"

// Once in its life a boss leaps onto the road beside the first tower that comes into reach, and flattens all towers
// around the cell where it lands.
class SkillBoss_06 final : public SkillBase {
 public:
  using SkillBase::SkillBase;
  void Init(ActorBase& actor) override {
    SkillBase::Init(actor);
    _distance = GetAttr(EAttr::AtkRange);
  }
  void Update() override {
    if (_isCast) return;
    const ActorBuilding* tower = BattleManager::Actors().buildings.FindNearest(
        _actor->WorldPos(), _distance,
        [](const ActorBuilding& building) { return building.BuildingType() == EBuildingType::Tower; });
    if (!tower) return;
    _isCast = true;
    Start(life, DoCast(tower->OffsetIndex()));
  }

 private:
  // Beside the tower's cell on the boss's own road; it stays where it is if its road does not lead there.
  glm::vec2 LandingPoint(int cell) const {
    for (glm::vec2 point : BattleManager::Map().GetEnemyPath(_actor->WorldPos(), true))
      if (glm::distance(point, GetGridPos(cell)) < 1) return point;
    return _actor->WorldPos();
  }

  Task<> DoCast(int cell) {
    auto& boss = *static_cast<ActorEnemyBase*>(_actor);
    const glm::vec2 start = boss.WorldPos(), landing = LandingPoint(cell);
    if (landing != start) cell = GetGridIndexByPos(landing);
    const float time = static_cast<float>(Cfg().AtkTime) * .001f, jump = time * .5f;
    DamageData hit = CreateNoTargetDamage();
    BattleEvent::DispatchEvent<EBattleEvent::SkillStart>(hit);
    boss.Attack(hit);
    co_await Seconds(time * .35f);
    for (float elapsed = 0; elapsed < jump; elapsed += GameTime::Delta()) {
      boss.SetPos(start + (landing - start) * (elapsed / jump));
      co_await NextFrame();
    }
    boss.SetPos(landing);
    PlayWorldEffect(Cfg().Effect, landing);
    co_await Seconds(time * .15f);

    for (int around : GetAroundIndex(cell, 1)) {
      ActorTower* tower = BattleManager::Buildings().GetTower(around);
      if (!tower) continue;
      DamageData blow = hit;
      blow.TargetID = tower->InsID();
      tower->OnDead(blow);
    }
    BattleEvent::DispatchEvent<EBattleEvent::DoSkill>(hit);
    while (boss.State() == EEnemyState::Atk) co_await NextFrame();
    boss.SetPath(BattleManager::Map().GetEnemyPath(boss.WorldPos(), true), true);
  }

  float _distance = 0;
  bool _isCast = false;
};
EXPORT_SKILL(SkillBoss_06)
