#include "battle/field/BattleBuffs.h"

#include "battle/buildings/ActorHome.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BuffBase.h"
#include "battle/core/PlayerSide.h"
#include "battle/core/SkillBase.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/heroes/ActorHeroBase.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTower.h"
#include "config/Shop.h"
#include "framework/GameEvents.h"

namespace {
// Heroes, towers and the home.
template <class F>
void ForOwnSide(F f) {
  const BattleActors& all = BattleManager::Actors();
  for (ActorHeroBase* hero : std::vector(all.heroes.All().begin(), all.heroes.All().end())) f(*hero);
  for (ActorBuilding* b : std::vector(all.buildings.All().begin(), all.buildings.All().end()))
    if (b->BuildingType() == EBuildingType::Tower || b->BuildingType() == EBuildingType::Home) f(*b);
}
}  // namespace

BattleBuffs::BattleBuffs(const Life& battle) {
  GlobalEvent::AddEvent<EGameEvent::LimitGainChange>(
      battle, [this] { ForOwnSide([this](ActorBase& actor) { AddTimedGains(actor); }); });
  GlobalEvent::AddEvent<EGameEvent::AdWatched>(battle, [this](int ad) {
    if (const int buff = RewardedVideoConfig::Get(ad)->BattleExtraBuff; buff > 0) AddExtraBuff(buff);
  });
  BattleEvent::AddEvent<EBattleEvent::SelectSkillPos>(battle, [this](SkillBase& skill, bool) {
    Log::Info("进入释放主动技能状态");
    _currActorSkill = &skill;
  });
  BattleEvent::AddEvent<EBattleEvent::DoSkillActive>(battle, [this] { _currActorSkill = {}; });
}

// ---- who gets what

// bindID: the kind of hero, tower or enemy, -1 for all.
static bool IsBoundTo(EBindType type, int bindID, const ActorBase& actor) {
  const auto* building = dynamic_cast<const ActorBuilding*>(&actor);
  const bool isTower = building && building->BuildingType() == EBuildingType::Tower;
  const bool isHome = building && building->BuildingType() == EBuildingType::Home;
  const bool isHero = actor.ActorType() == EActorType::Hero;
  const auto isIt = [&](int id) { return bindID == -1 || bindID == id; };
  switch (type) {
    case EBindType::None: return true;
    case EBindType::Hero: return isHero && isIt(actor.CfgID());
    case EBindType::Tower: return isTower && isIt(building->Cfg().BindID);
    case EBindType::Monster: return actor.ActorType() == EActorType::Enemy && actor.IsAlive() && isIt(actor.CfgID());
    case EBindType::Home: return isHome;
    case EBindType::MyAll: return isHero || isTower || isHome;
  }
  return false;
}

void BattleBuffs::AddBuff(int id, int target, DamageData* hit) {
  const BuffCfg* buff = BuffConfig::Get(id);
  if (!buff) {
    Log::Error("not find buff config,id={0}", id);
    return;
  }
  const bool namesOne =
      buff->BindType == EBindType::None || buff->BindType == EBindType::Tower || buff->BindType == EBindType::Monster;
  if (namesOne && (target > 0 || buff->BindType == EBindType::None)) {
    ActorBase* actor = BattleManager::GetActor(target);
    if (actor && actor->IsAlive() && IsBoundTo(buff->BindType, -1, *actor)) actor->AddBuff(id, hit);
  } else if (buff->BindType == EBindType::Monster) {
    for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.Hittable(0))
      if (IsBoundTo(buff->BindType, buff->BindID, *enemy)) enemy->AddBuff(id, hit);
  } else {
    ForOwnSide([&](ActorBase& actor) {
      if (IsBoundTo(buff->BindType, buff->BindID, actor)) actor.AddBuff(id, hit);
    });
  }
  GlobalEvent::DispatchEvent<EGameEvent::BattleAddBuff>(id);
}

void BattleBuffs::AddExtraBuff(int id) {
  BattleModule::Instance().AddExtraBuff(id);
  ForOwnSide([id](ActorBase& actor) { actor.AddBuff(id); });
}

void BattleBuffs::CheckAndAddBuff(ActorBase& actor, int id, float seconds) {
  const BuffCfg* buff = BuffConfig::Get(id);
  if (!buff) {
    Log::Error("CheckAndAddBuff not find buff config,id={0}", id);
    return;
  }
  if (IsBoundTo(buff->BindType, buff->BindID, actor)) actor.AddBuff(id, nullptr, seconds);
  GlobalEvent::DispatchEvent<EGameEvent::BattleAddBuff>(id);
}

void BattleBuffs::Welcome(ActorBase& actor) {
  const BattleData* run = BattleModule::Instance().Data();
  const auto* building = dynamic_cast<const ActorBuilding*>(&actor);
  if (building && building->BuildingType() != EBuildingType::Tower && building->BuildingType() != EBuildingType::Home)
    return;
  // What was there from the start comes first, as it did then: cards make more of what it adds to a hit.
  for (int id : standing) CheckAndAddBuff(actor, id);
  for (int id : run->ListChooseBuff)  // of these it was told when they were chosen
    if (const BuffCfg* buff = BuffConfig::Get(id); buff && IsBoundTo(buff->BindType, buff->BindID, actor))
      actor.AddBuff(id);
  for (int id : run->ListExtraBuff) actor.AddBuff(id);
  AddTimedGains(actor);
}

void BattleBuffs::AddTimedGains(ActorBase& actor) {
  const auto gains = BattleManager::Player().TimedGains();
  // The next level of a boost takes the place of the last one.
  for (const LimitGainCfg& row : LimitGainConfig::GetList())
    if (std::none_of(gains.begin(), gains.end(), [&](const auto& gain) { return gain.first == row.Buff; }))
      actor.RemoveBuff(row.Buff);
  for (const auto& [id, seconds] : gains) CheckAndAddBuff(actor, id, seconds);
}

std::vector<BuffBase*> BattleBuffs::GetBuffListByTarget(int id, EBuffTargetType type) const {
  std::vector<BuffBase*> buffs;
  const auto add = [&](const ActorBase& actor) {
    const std::vector<BuffBase*> own = actor.GetBuffListByTarget(id, type);
    buffs.insert(buffs.end(), own.begin(), own.end());
  };
  for (const ActorHeroBase* hero : BattleManager::Actors().heroes.All()) add(*hero);
  if (BattleManager::Home()) add(*BattleManager::Home());
  return buffs;
}

SkillBase* BattleBuffs::GetSkill(int skill, int insID) const {
  ActorBase* actor = BattleManager::GetActor(insID);
  const bool hasSkills =
      actor && actor->ActorType() != EActorType::TowerSummon && actor->ActorType() != EActorType::Wall;
  if (!hasSkills) actor = BattleManager::Home();
  return actor ? actor->GetSkill(skill) : nullptr;
}

void BattleBuffs::DropUsed(std::vector<int>& buffs) {
  std::erase_if(buffs, [](int id) {
    const BuffCfg* buff = BuffConfig::Get(id);
    return buff && buff->IsDisposable;
  });
}
