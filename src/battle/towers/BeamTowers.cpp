#include <glm/geometric.hpp>

#include "battle/bullets/BulletBase.h"
#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/towers/ActorTower.h"
#include "engine/ObjectPool.h"
#include "engine/Time.h"

// Towers that shine.

// A Prism: beams across the whole board, wherever it looks. The one in the middle of the fan meets the target.
class ActorTowerGL final : public ActorTower {
 public:
  void OnInit() override {
    ActorTower::OnInit();
    _mustAim = false;
  }

 protected:
  void DoShoot(DamageData hit) override {
    constexpr float FAN = 30;  // degrees
    const ActorBase* target = BattleManager::GetActor(hit.TargetID);
    const glm::vec2 way = (target ? target->BodyPos() : hit.Pos) - ShootPos();
    const int before = (GetAttrInt(EAttr::Bullet) + 1) / 2;
    Fire(hit, Degrees(way) - FAN * static_cast<float>(before), FAN);
  }
};
EXPORT_CLASS(ActorTowerGL)

// A Seer: one beam that stays. It goes out when nobody came for a while, when anything about the tower changes, and in
// the player's hand.
class ActorTowerZH final : public ActorTower {
 public:
  ActorBase* GetTarget() override {
    ActorBase* target = ActorTower::GetTarget();
    if (!_beam) return target;
    if (_target)
      _lastSeen = GameTime::Now();
    else if (GameTime::Now() > _lastSeen + PATIENCE)
      Darken();
    return nullptr;
  }
  void DoAttack(const DamageData& hit) override {
    const BulletCfg* row = BulletConfig::Get(hit.BulletID);
    if (_beam || !row || IsHeld()) return;
    ShowShoot(hit, ShootPos());
    auto* beam = ObjectPool::Get<BulletBase>(row->Res, tsGun, static_cast<float>(row->Size) * .01f, false);
    if (!beam) return;
    beam->Show(hit.BulletID, {0, 0}, _dir, hit);
    _beam = beam;
    _lastSeen = GameTime::Now();
  }
  void OnAttrChange() override {
    ActorTower::OnAttrChange();
    Darken();
  }
  void SetDefaultState() override {
    ActorTower::SetDefaultState();
    Darken();
  }
  void Select(EBuildingSelectState state) override {
    ActorTower::Select(state);
    if (state != EBuildingSelectState::None) Darken();
  }
  void Hide() override {
    Darken();
    ActorTower::Hide();
  }

 private:
  static constexpr double PATIENCE = 4;  // seconds
  void Darken() {
    if (BulletBase* beam = _beam.Get()) beam->Hide();
    _beam = {};
  }
  Ref<BulletBase> _beam;
  double _lastSeen = 0;
};
EXPORT_CLASS(ActorTowerZH)
