#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/towers/ActorTower.h"
#include "engine/Random.h"
#include "engine/Task.h"

// Guns that change with what their kind learns.

// An Archer, until he gets the great bow.
class ActorTowerDP final : public ActorTower {
 public:
  BuffBase* AddBuff(int id, DamageData* hit, float seconds) override {
    BuffBase* buff = ActorTower::AddBuff(id, hit, seconds);
    if (buff && id == GREAT_BOW) ShowSkin("great");
    return buff;
  }

 private:
  static constexpr int GREAT_BOW = 1030102;
};
EXPORT_CLASS(ActorTowerDP)

// A Soaker: one shot after the other while it turns, and later out of two nozzles.
class ActorTowerHS final : public ActorTower {
 public:
  Bound<Object> gunPair, gun2, shoot2;
  FIELDS_OF(ActorTower, gunPair, gun2, shoot2)

  void OnAttrChange() override {
    ActorTower::OnAttrChange();
    const bool hasSecond = GetAttrInt(EAttr::Gun) > 0;
    gun2->SetActive(hasSecond);
    gunPair->position.y = hasSecond ? -gun2->position.y / 2 : 0;  // both beside the middle
  }

 protected:
  void DoShoot(DamageData hit) override {
    const int more = GetAttrInt(EAttr::Bullet);
    if (more > 0) hit.TargetID = 0;
    hit.Pass = GetAttrInt(EAttr::Pass);
    hit.Ref = GetAttrInt(EAttr::Refraction);
    Start(life, Burst(std::move(hit), more + 1));
  }

 private:
  static constexpr float INTERVAL = .2f, SPREAD = .15f;

  Task<> Burst(DamageData hit, int shots) {
    for (; shots > 0; --shots) {
      Spray(hit, ShootPos());
      if (gun2->IsActiveSelf()) Spray(hit, shoot2->WorldPosition());
      co_await Seconds(INTERVAL);
    }
  }
  void Spray(const DamageData& hit, glm::vec2 from) {
    ShowShoot(hit, from);
    BattleManager::AddBullet(hit.BulletID, from + Random::Rules().InCircle(SPREAD), _dir, hit);
  }
};
EXPORT_CLASS(ActorTowerHS)
