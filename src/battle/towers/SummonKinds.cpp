#include <glm/geometric.hpp>

#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/towers/ActorTower.h"
#include "battle/towers/SummonStates.h"
#include "config/Levels.h"

// Units that do more than walk and strike.

// ---- those that sit on a tower and throw things. They go where it goes.

class ActorTowerSummonSitting : public ActorTowerSummonBase {
 public:
  void OnInit() override { _outDuration = .2f; }
  void InitSummon(int parent, double initHp) override {
    ActorTowerSummonBase::InitSummon(parent, initHp);
    ActorBase* tower = Parent();
    if (!tower) return;
    tower->AddChild(*this);
    TakeOwnTargets();
    object->SetParent(tower->object);
    object->position = Seat();
    object->order = 1;
  }
  glm::vec2 WorldPos() const override { return object->WorldPosition(); }
  void DoAttack(const DamageData& hit) override {
    const ActorEnemyBase* target = _target.Get();
    if (!target || hit.BulletID <= 0) return;
    DamageData shot = hit;
    shot.Pos = target->WorldPos();
    SetFlip(target->WorldPos().x > WorldPos().x);
    BattleManager::AddBullet(hit.BulletID, ShootPos(), target->BodyPos() - ShootPos(), shot);
  }

 protected:
  virtual glm::vec2 Seat() const = 0;  // on its tower
  void CreateStateMachine() override {
    if (_machine.GetState(ETowerSummonState::Idle)) {
      _machine.ForceOutAll();
    } else {
      _machine.AddState(std::make_unique<TowerSummonStateIdle2>(*this));
      _machine.AddState(std::make_unique<TowerSummonStateAtk>(*this));
    }
    _machine.Goto(ETowerSummonState::Idle);
  }
};

// Teddy, who reads along with a Scholar and watches over as much as he does.
class ActorTowerSummonBoShi final : public ActorTowerSummonSitting {
 public:
  ActorBase* GetTarget() override {
    ActorEnemyBase* target = GetTargetInAlert();
    return target && glm::distance(target->WorldPos(), Parent()->WorldPos()) < Range() ? target : nullptr;
  }

 protected:
  glm::vec2 Seat() const override { return {.27f, -.2f}; }
  void CheckTarget() override { _target = Parent() ? FindOnRoad(Parent()->WorldPos(), Range()) : nullptr; }

 private:
  float Range() const {
    const auto* tower = dynamic_cast<const ActorTower*>(Parent());
    return tower ? tower->AtkRange() : 0;
  }
};
EXPORT_CLASS(ActorTowerSummonBoShi)

// A Yo-yo on a Beacon; there is room for two.
class ActorTowerSummonJing final : public ActorTowerSummonSitting {
 protected:
  glm::vec2 Seat() const override { return _cfg->Args == "2" ? glm::vec2{-.29f, .1f} : glm::vec2{.29f, .1f}; }
};
EXPORT_CLASS(ActorTowerSummonJing)
