#include <glm/geometric.hpp>

#include "battle/core/BattleManager.h"
#include "battle/core/SkillBase.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/heroes/ActorHeroBase.h"
#include "engine/Random.h"
#include "engine/Task.h"

// What each hero throws. The special of all three is several of the same, one after the other.

// Azure strikes a place.
class ActorHeroLS final : public ActorHeroBase {
 protected:
  void Shoot(const DamageData& hit, ActorEnemyBase& enemy) override {
    if (IsSpecial())
      Start(life, Storm(hit, enemy.WorldPos()));
    else
      BattleManager::AddBullet(hit.BulletID, enemy.WorldPos(), {0, 0}, hit);
  }

 private:
  Task<> Storm(DamageData hit, glm::vec2 pos) {
    const SkillBase* skill = GetSkill(hit.SkillID);
    const float radius = skill ? skill->GetAttr(EAttr::Radius) : 1;
    const int count = std::max(1, skill ? skill->GetAttrInt(EAttr::Bullet) : 5);
    const float seconds = skill ? static_cast<float>(skill->Cfg().AnimTime - skill->Cfg().AtkTime) * .001f : 1;
    for (int i = 0; i < count; ++i) {
      BattleManager::AddBullet(hit.BulletID, pos + Random::Rules().InCircle(radius), {0, 0}, hit);
      co_await Seconds(seconds / static_cast<float>(count));
    }
  }
};
EXPORT_CLASS(ActorHeroLS)

// Fern throws leaves that find their way; five of them share whoever is near.
class ActorHeroMY final : public ActorHeroBase {
 protected:
  void Shoot(const DamageData& hit, ActorEnemyBase& enemy) override {
    if (IsSpecial()) return Start(life, Flurry(hit));
    const glm::vec2 aside{Random::Rules().Float(-.1f, .1f), Random::Rules().Float(-.1f, .1f)};
    BattleManager::AddBullet(hit.BulletID, Muzzle() + aside, enemy.BodyPos() - WorldPos(), hit);
  }

 private:
  Task<> Flurry(DamageData hit) {
    std::vector<Ref<ActorEnemyBase>> enemies;
    for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.Hittable(TargetTypes())) enemies.emplace_back(enemy);
    std::stable_sort(enemies.begin(), enemies.end(), [this](const auto& a, const auto& b) {
      return glm::distance(a->WorldPos(), WorldPos()) < glm::distance(b->WorldPos(), WorldPos());
    });
    const SkillBase* skill = GetSkill(hit.SkillID);
    const int count = skill ? skill->GetAttrInt(EAttr::Bullet) : 5;
    for (int i = 0; i < count; ++i) {
      if (const ActorEnemyBase* enemy =
              enemies.empty() ? nullptr : enemies[static_cast<std::size_t>(i) % enemies.size()].Get()) {
        hit.TargetID = enemy->InsID();
        hit.Pos = enemy->BodyPos();
      }
      BattleManager::AddBullet(hit.BulletID, Muzzle(), {0, 0}, hit);
      co_await Seconds(.1);
    }
  }
};
EXPORT_CLASS(ActorHeroMY)

// Brand shoots through everybody.
class ActorHeroSD final : public ActorHeroBase {
 protected:
  void Shoot(const DamageData& hit, ActorEnemyBase& enemy) override {
    Start(life, Salvo(hit, ShootPos(), enemy.BodyPos() - ShootPos(), IsSpecial() ? 4 : 1));
  }

 private:
  static Task<> Salvo(DamageData hit, glm::vec2 start, glm::vec2 dir, int count) {
    for (; count > 0; --count) {
      BattleManager::AddBullet(hit.BulletID, start, dir, hit);
      co_await Seconds(.2);
    }
  }
};
EXPORT_CLASS(ActorHeroSD)
