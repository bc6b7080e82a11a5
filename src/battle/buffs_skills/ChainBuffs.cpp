#include <glm/geometric.hpp>

#include "battle/core/BattleLook.h"
#include "battle/core/BattleManager.h"
#include "battle/core/classes.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "engine/Random.h"
#include "engine/Time.h"

// Buffs that call further buffs, or bullets.

// Gives the buffs of its row to its actor or to whoever was hit; with a Radius to all around him.
class BuffTriggerBuff : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void Work(DamageData* hit) override { TriggerBuffs(hit, Cfg().Args); }

 protected:
  void TriggerBuffs(DamageData* hit, std::span<const int> buffs) {
    const auto add = [&](ActorBase& actor) {
      const int insID = actor.InsID();
      for (int buff : buffs)
        if (actor.InsID() == insID) actor.AddBuff(buff, hit);
    };
    ActorBase& own = *GetActor();
    if (Cfg().TargetType == EBuffTargetType::Self) add(own);
    if (Cfg().TargetType != EBuffTargetType::Target || !hit) return;
    const float radius = GetAttr(EAttr::Radius);
    if (radius > 0) {
      for (ActorBase* actor : BattleManager::GetAreaTarget(hit->Pos, radius, own.TargetTypes(), own.AtkActorTypes()))
        add(*actor);
    } else if (ActorBase* target = BattleManager::GetActor(hit->TargetID)) {
      add(*target);
    }
  }
};
EXPORT_BUFF(BuffTriggerBuff)

// As soon as its hits add up to so much. Args: the sum, a pause in milliseconds, and the buffs.
class BuffTriggerBuffByAccDamage final : public BuffTriggerBuff {
 public:
  using BuffTriggerBuff::BuffTriggerBuff;
  void Update() override { _remainingCd = std::max(0.f, _remainingCd - GameTime::Delta()); }
  void OnTrigger(DamageData* hit) override {
    const std::span<const int> args = Cfg().Args;
    if (!hit || args.size() < 2) return;
    _accDamage += hit->Damage + hit->DamageExtra;
    Log::Info("BuffTriggerBuffByAccDamage, acc damage: {0}", _accDamage);
    if (_remainingCd > 0 || _accDamage < args[0]) return;
    std::string ids;
    for (int id : args.subspan(2)) ids += fmt::format("{} ", id);
    Log::Info("BuffTriggerBuffByAccDamage, TriggerBuffs: {0}", ids);
    _accDamage = 0;
    _remainingCd = static_cast<float>(args[1]) * .001f;
    DamageData own = *hit;
    own.AttackID = GetActor()->InsID();
    TriggerBuffs(&own, args.subspan(2));
    PlayWorldEffect(Cfg().Effect, GetActor()->BodyPos());
  }

 protected:
  void CreateEffect() override {}

 private:
  double _accDamage = 0;
  float _remainingCd = 0;
};
EXPORT_BUFF(BuffTriggerBuffByAccDamage)

// One buff of its row, by its Stage.
class BuffTriggerBuffByStage final : public BuffTriggerBuff {
 public:
  using BuffTriggerBuff::BuffTriggerBuff;
  void Work(DamageData* hit) override {
    const int stage = GetAttrInt(EAttr::Stage);
    if (stage >= 0 && stage < static_cast<int>(Cfg().Args.size()))
      TriggerBuffs(hit, std::span(Cfg().Args).subspan(static_cast<std::size_t>(stage), 1));
  }
};
EXPORT_BUFF(BuffTriggerBuffByStage)

// Bullets from where its actor's hit struck: a ring of them, or with Style 1 one for each of the nearest enemies.
class BuffTriggerBullet final : public BuffBase {
 public:
  using BuffBase::BuffBase;
  void Work(DamageData* hit) override {
    const ActorBase& actor = *GetActor();
    const int count = GetAttrInt(EAttr::Bullet);
    if (!hit || hit->AttackID != actor.InsID() || Cfg().Args.empty() || count < 1) return;
    DamageData shot{.AttackID = actor.InsID(),
                    .TargetTypes = actor.TargetTypes(),
                    .BulletID = Cfg().Args[0],
                    .Pass = GetAttrInt(EAttr::Pass),
                    .Ref = GetAttrInt(EAttr::Refraction),
                    .Damage = GetAttr(EAttr::Atk)};
    if (actor.ActorType() == EActorType::Building || actor.ActorType() == EActorType::TowerSummon)
      shot.Damage += ShareOf(actor.GetDamage(), std::max(0.f, GetAttr(EAttr::AtkBonus)));
    if (const int share = GetAttrInt(EAttr::DamageByMaxHp); share > 0)
      shot.Attr->AddAttr(EAttr::DamageByMaxHp, share, EAttrFrom::Buff);

    switch (GetAttrInt(EAttr::Style)) {
      case 0: FireRing(shot, hit->Pos, count); break;
      case 1: FireAtNearest(shot, hit->Pos, count); break;
      default: break;
    }
  }

 private:
  static void FireRing(const DamageData& shot, glm::vec2 from, int count) {
    const float first = Random::Rules().Float(-90, 90);
    for (int i = 0; i < count; ++i) {
      const glm::vec2 way = Direction(first + static_cast<float>(i) * 360 / static_cast<float>(count));
      BattleManager::AddBullet(shot.BulletID, from, way, shot);
    }
  }

  // What is left over flies at the farthest, or anywhere if there is nobody.
  static void FireAtNearest(DamageData shot, glm::vec2 from, int count) {
    struct Aim {
      float distance;
      glm::vec2 dir;
      int insID;
    };
    std::vector<Aim> aims;
    for (const ActorEnemyBase* enemy : BattleManager::Actors().enemies.InDistance(from, 999, shot.TargetTypes))
      aims.push_back({glm::distance(enemy->BodyPos(), from), enemy->WorldPos() - from, enemy->InsID()});
    std::stable_sort(aims.begin(), aims.end(), [](const Aim& a, const Aim& b) { return a.distance < b.distance; });
    for (std::size_t i = 0; i < static_cast<std::size_t>(count); ++i) {
      const Aim aim = aims.empty() ? Aim{0, Random::Rules().InCircle(1), 0} : aims[std::min(i, aims.size() - 1)];
      shot.TargetID = aim.insID;
      BattleManager::AddBullet(shot.BulletID, from, aim.dir, shot);
    }
  }
};
EXPORT_BUFF(BuffTriggerBullet)
