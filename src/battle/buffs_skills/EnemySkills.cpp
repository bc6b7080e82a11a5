#include "battle/core/BattleLook.h"
#include "battle/core/BattleRoot.h"
#include "battle/core/classes.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/run/BattleData.h"
#include "engine/Collider.h"
#include "engine/ObjectPool.h"
#include "engine/Random.h"
#include "engine/Task.h"
#include "engine/Time.h"

// An enemy strikes whom it stopped for.
class SkillEnemy : public SkillBase {
 public:
  using SkillBase::SkillBase;

  void Update() override {
    if (static_cast<ActorEnemyBase*>(_actor)->State() != EEnemyState::Idle) return;
    CountDown();
  }

  void DoSkill() override {
    SkillBase::DoSkill();
    std::optional<DamageData> hit = CreateDamage();
    if (!hit || !Cast(*hit)) return;
    PlayAudio(Cfg().Audio);
    ShowCast(*hit);
  }

 protected:
  virtual void ShowCast(const DamageData&) {
    PlayWorldEffect(Cfg().Effect, _actor->WorldPos(), {.isRepeat = true, .order = 1, .interval = .1f});
  }
};
EXPORT_SKILL(SkillEnemy)

// The same with a beam: the row's effect, which points up and is as long as its collider.
class SkillLaser final : public SkillEnemy {
 public:
  using SkillEnemy::SkillEnemy;
  void Release() override {
    HideBeam();
    SkillEnemy::Release();
  }

 protected:
  void ShowCast(const DamageData& hit) override {
    _target = BattleManager::GetActor(hit.TargetID);
    _effTime = CdMax() + 1;
    if (_eff || Cfg().Effect.empty()) return;
    auto* shape = ObjectPool::Get<Collider>(Cfg().Effect, BattleRoot::Instance().EffectRoot);
    if (!shape) return;
    _eff = shape->object;
    Start(life, Shine(shape->size.y));
  }

 private:
  // Until it was long enough, the target fell, or he cannot strike any more: a sheep has no beam.
  Task<> Shine(float length) {
    for (; _target && _target->IsAlive() && _effTime >= 0 && _actor->CanDoSkill(); _effTime -= GameTime::Delta()) {
      const glm::vec2 from = _actor->ShootPos(), way = _target->WorldPos() - from;
      _eff->position = from;
      _eff->rotation = Degrees(way) - 90;
      _eff->scale = {1, std::hypot(way.x, way.y) / length};
      co_await NextFrame();
    }
    HideBeam();
  }
  void HideBeam() {
    ObjectPool::Release(_eff.Get());
    _eff = {};
  }

  Ref<ActorBase> _target;
  Ref<Object> _eff;
  float _effTime = 0;
};
EXPORT_SKILL(SkillLaser)

// Bursts at the first it can reach, hurts all around and is gone.
class SkillGw_10 final : public SkillEnemy {
 public:
  using SkillEnemy::SkillEnemy;

  void DoSkill() override {
    if (!_actor->GetTarget()) return;
    SkillBase::DoSkill();
    const DamageData hit = CreateNoTargetDamage();
    const float radius = GetAttr(EAttr::Radius);
    const int insID = _actor->InsID();
    PlayWorldEffect(Cfg().Effect, _actor->WorldPos(), {.scale = radius});
    for (ActorBase* target : BattleManager::GetAreaTarget(_actor->WorldPos(), radius, _actor->TargetTypes(),
                                                          _actor->AtkActorTypes(), std::array{EBuildingType::Home}))
      target->OnHurt(hit);
    DamageData last = hit;
    last.TargetID = last.AttackID = insID;
    if (_actor->InsID() == insID) _actor->OnDead(last);  // unless somebody hit back
  }
};
EXPORT_SKILL(SkillGw_10)

// Leaves others behind when it goes, whatever the reason.
class SkillGw_09 final : public SkillBase {
 public:
  using SkillBase::SkillBase;

  void Release() override {
    if (BattleManager::State() != EBattleState::None) {
      PlayWorldEffect(Cfg().Effect, _actor->WorldPos(), {.isRepeat = true, .order = 1, .interval = .1f});
      for (int left = GetAttrInt(EAttr::SummonNumber); left > 0; --left) {
        const glm::vec2 beside{Random::Rules().Float(-.15f, .15f), 0};
        BattleManager::CreateEnemy(Cfg().Enemy, _actor->WorldPos() + beside, {.ID = Cfg().Enemy});
      }
    }
    SkillBase::Release();
  }
};
EXPORT_SKILL(SkillGw_09)
