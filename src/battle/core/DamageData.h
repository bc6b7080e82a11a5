#pragma once
#include <memory>

#include "engine/Recycle.h"
#include "player/Attribute.h"

enum class EDamageType {
  Normal = 0,
  Cri = 1,
  Cure = 2,
  Void = 3,     // the target was invulnerable
  Miss = 4,     // dodged, or hardly felt
  NotWork = 5,  // the hit has no effect at all
  SecKill = 6,
};

// One hit in flight. A skill makes it; buffs change it on the way; every bullet and every target gets a copy of its
// own. Copies share one attribute set, so that what changes the attack reaches all that it hits.
struct DamageData {
  int AttackID = 0;     // who attacks, 0 for nobody
  int SkillID = 0;      // 0 for no skill
  int TargetID = 0;     // who is hit
  int TargetTypes = 0;  // the kinds that can be hit, a bit for each EEnemyType; 0 for all
  int BulletID = 0;
  int Pass = 0;      // how many more targets a bullet goes through
  int Ref = 0;       // how often a beam is reflected
  int Continue = 0;  // how often the attack is repeated
  double Damage = 0;
  double DamageExtra = 0;  // added by buffs
  EDamageType DamageType = EDamageType::Normal;
  float Critical = 1;  // so many times as hard by luck; this is in Damage
  glm::vec2 Pos{0, 0};
  std::shared_ptr<Attribute> Attr = std::allocate_shared<Attribute>(Recycle::Allocator<Attribute>());
  bool Interrupted = false;  // the skill that is about to start is called off

  bool CanHit(EEnemyType type) const { return TargetTypes == 0 || TargetTypes & 1 << static_cast<int>(type); }
  // Luck decides anew, and it is rounded down. Up to 1: no critical hit.
  void SetCritical(float times) {
    if (Critical > 1) Damage = std::ceil(Damage / Critical);
    Critical = std::max(1.f, times);
    DamageType = times > 1 ? EDamageType::Cri : EDamageType::Normal;
    Damage = std::floor(Damage * Critical);
  }
  void Raise(float share) { Damage += ShareOf(Damage, share); }  // below 0 for less
};
