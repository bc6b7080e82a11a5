#include "tests/battle/Onlooker.h"

#include <gtest/gtest.h>

#include <glm/geometric.hpp>

#include "battle/core/BattleEvents.h"
#include "battle/core/BattleRoot.h"
#include "battle/core/SkillBase.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/heroes/ActorHeroBase.h"
#include "battle/towers/ActorTowerSummonBase.h"
#include "battle/towers/ActorTowerSummoner.h"
#include "engine/Time.h"

namespace {
constexpr int TRAP = 8, WHIRLWIND = 70600;

// A Storm's links only show whom it strikes, an Ember's lumps fall where somebody was, Azure's special falls all
// around, and King Granite's blow flattens towers.
bool IsAimed(int bullet) {
  constexpr int LINK = 10111, LAVA = 10181, TEMPEST = 12022, TOPPLE = 26551;
  return bullet != LINK && bullet != LAVA && bullet != TEMPEST && bullet != TOPPLE;
}

bool HasWork(const ActorTower& tower) {
  if (tower.IsLock() || tower.TowerID() == TRAP || dynamic_cast<const ActorTowerSummoner*>(&tower)) return false;
  return std::ranges::any_of(BattleManager::Actors().enemies.All(), [&](const ActorEnemyBase* enemy) {
    constexpr float EDGE = .5f;  // his body is felt, which is not where he stands
    const float distance = glm::distance(enemy->WorldPos(), tower.WorldPos());
    return enemy->CanHit(tower.TargetTypes()) && distance > .05f && distance < tower.AtkRange() - EDGE;
  });
}
// He goes, or strikes whoever is in his way, unless something holds him.
bool HasWork(const ActorEnemyBase& enemy) {
  const bool isInWhirlwind = std::ranges::any_of(BattleManager::Actors().summons.All(), [&](const ActorBase* unit) {
    return unit->CfgID() == WHIRLWIND && glm::distance(unit->WorldPos(), enemy.WorldPos()) < GRID_SIZE;
  });
  return enemy.MoveSpeed() > 0 && enemy.State() != EEnemyState::Giddy && !enemy.IsAway() && !enemy.IsPiece() &&
         !isInWhirlwind;
}
}  // namespace

int Onlooker::Seed() { return GTEST_FLAG_GET(shuffle) ? testing::UnitTest::GetInstance()->random_seed() : 0; }

Onlooker::Onlooker(Aims& aims) : _aims(aims) {
  BattleEvent::AddEvent<EBattleEvent::DoSkill>(_life, [this](DamageData& hit) { _seen[hit.AttackID].idle = 0; });
  BattleEvent::AddEvent<EBattleEvent::OnHurt>(_life, [this](DamageData& hit) {
    _seen[hit.AttackID].idle = 0;
    if (hit.BulletID) _shots[hit.Attr].hurt.insert(hit.TargetID);
  });
  BattleEvent::AddEvent<EBattleEvent::OnBulletHide>(_life, [this](DamageData& hit) {
    const ActorBase* target = BattleManager::GetActor(hit.TargetID);
    if ((!target && hit.TargetID) || !IsAimed(hit.BulletID)) return;
    Shot& shot = _shots[hit.Attr];
    shot.kinds = {hit.BulletID, target ? target->CfgID() : ANYBODY};
    shot.target = hit.TargetID;
    shot.isStillThere = !target || (target->IsAlive() && !target->IsAway());
  });
}

void Onlooker::Look() {
  if (!BattleManager::InFight()) return;
  const BattleActors& all = BattleManager::Actors();
  for (const ActorEnemyBase* enemy : all.enemies.All()) Look(*enemy, HasWork(*enemy));
  for (const ActorBuilding* building : all.buildings.All())
    if (const auto* tower = dynamic_cast<const ActorTower*>(building); tower && tower->InBattle() && !tower->IsHeld())
      Look(*tower, HasWork(*tower));
  for (ActorTowerSummonBase* unit : all.summons.All()) Look(*unit, unit->GetTarget() && unit->CanDoSkill());
  for (ActorHeroBase* hero : all.heroes.All())
    Look(*hero, hero->GetTarget() && hero->MoveState() != EMoveState::ManualMove);
  Count();
}

void Onlooker::Look(const ActorBase& actor, bool hasWork) {
  constexpr float STEP = .05f, PATIENCE = 5, BESIDE = 2;  // as far as a finger may hold somebody
  Seen& seen = _seen[actor.InsID()];
  if (seen.isTold) return;
  const glm::vec2 pos = actor.WorldPos();
  const auto tell = [&](std::string_view what) {
    ADD_FAILURE() << fmt::format("{} {} at {:.2f}, {:.2f} in wave {}, second {:.1f}", actor.CfgID(), what, pos.x, pos.y,
                                 BattleManager::BattleMode()->Wave(), GameTime::Now());
    seen.isTold = true;
  };
  if (!(glm::distance(BattleRoot::ClampPos(pos), pos) < BESIDE)) tell("is not on the board");
  if (!(actor.Hp() >= 0 && actor.Hp() <= actor.GetHpMax() + 1)) tell(fmt::format("has a health of {}", actor.Hp()));

  if (glm::distance(pos, seen.pos) > STEP) seen.pos = pos, seen.idle = 0;
  if (hasWork) seen.idle += GameTime::Delta();
  float rest = 0;
  for (const SkillBase* skill : actor.GetAllSkills()) rest = std::max(rest, skill->CdMax());
  if (seen.idle > rest + PATIENCE) tell("does nothing though there is somebody for him");
}

void Onlooker::Count() {
  std::erase_if(_shots, [this](const auto& entry) {
    const auto& [attribute, shot] = entry;
    if (attribute.use_count() > 1) return false;
    if (!shot.kinds.first) return true;
    const bool isInVain = shot.isStillThere && (shot.target ? !shot.hurt.contains(shot.target) : shot.hurt.empty());
    for (int whom : std::set{ANYBODY, shot.kinds.second}) {
      Aim& aim = _aims[{shot.kinds.first, whom}];
      ++aim.shots;
      aim.inVain += isInVain;
    }
    return true;
  });
}

void Onlooker::Judge(const Aims& aims) {
  constexpr int ENOUGH = 10;
  for (const auto& [kinds, aim] : aims)
    if (aim.shots >= ENOUGH)
      EXPECT_LE(aim.inVain * 3, aim.shots) << fmt::format("shots {} at {}", kinds.first, kinds.second);
}
