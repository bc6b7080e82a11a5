#include "battle/field/BattleBuffs.h"

#include "battle/buildings/ActorHome.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BuffBase.h"
#include "battle/core/SkillBase.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/heroes/ActorHeroBase.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTower.h"
#include "config/Shop.h"
#include "framework/GameEvents.h"

namespace {
// Heroes, towers and the home.
template <class F>
void ForOwnSide(const BattleModeBase& mode, F f) {
  for (ActorHeroBase* hero : std::vector(mode.actors.heroes.All().begin(), mode.actors.heroes.All().end())) f(*hero);
  for (ActorBuilding* b : std::vector(mode.actors.buildings.All().begin(), mode.actors.buildings.All().end()))
    if (b->BuildingType() == EBuildingType::Tower || b->BuildingType() == EBuildingType::Home) f(*b);
}
}  // namespace

BattleBuffs::BattleBuffs(BattleModeBase& mode) : _mode(&mode) {
  GlobalEvent::AddEvent<EGameEvent::BattleExpChange>(mode.life, [this] { CheckChoice(); });
  GlobalEvent::AddEvent<EGameEvent::BattleChooseBuff>(mode.life,
                                                      [this](std::vector<int>& buffs) { OnChooseBuff(buffs); });
  GlobalEvent::AddEvent<EGameEvent::LimitGainChange>(
      mode.life, [this] { ForOwnSide(*_mode, [this](ActorBase& actor) { AddTimedGains(actor); }); });
  GlobalEvent::AddEvent<EGameEvent::AdWatched>(mode.life, [this](int ad) {
    if (const int buff = RewardedVideoConfig::Get(ad)->BattleExtraBuff; buff > 0) AddExtraBuff(buff);
  });
  BattleEvent::AddEvent<EBattleEvent::SelectSkillPos>(mode.life, [this](SkillBase& skill, bool) {
    Log::Info("进入释放主动技能状态");
    _currActorSkill = &skill;
  });
  BattleEvent::AddEvent<EBattleEvent::DoSkillActive>(mode.life, [this] { _currActorSkill = {}; });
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
    ActorBase* actor = _mode->actors.GetActor(target);
    if (actor && actor->IsAlive() && IsBoundTo(buff->BindType, -1, *actor)) actor->AddBuff(id, hit);
  } else if (buff->BindType == EBindType::Monster) {
    for (ActorEnemyBase* enemy : _mode->actors.GetAllEnemy(0))
      if (IsBoundTo(buff->BindType, buff->BindID, *enemy)) enemy->AddBuff(id, hit);
  } else {
    ForOwnSide(*_mode, [&](ActorBase& actor) {
      if (IsBoundTo(buff->BindType, buff->BindID, actor)) actor.AddBuff(id, hit);
    });
  }
  GlobalEvent::DispatchEvent<EGameEvent::BattleAddBuff>(id);
}

void BattleBuffs::AddExtraBuff(int id) {
  BattleModule::Instance().AddExtraBuff(id);
  ForOwnSide(*_mode, [id](ActorBase& actor) { actor.AddBuff(id); });
}

void BattleBuffs::Welcome(ActorBase& actor) {
  const BattleData* run = BattleModule::Instance().Data();
  const auto add = [&](const std::vector<int>& ids) {
    for (int id : ids)
      if (const BuffCfg* buff = BuffConfig::Get(id); buff && IsBoundTo(buff->BindType, buff->BindID, actor))
        actor.AddBuff(id);
  };
  const auto* building = dynamic_cast<const ActorBuilding*>(&actor);
  if (building && building->BuildingType() != EBuildingType::Tower && building->BuildingType() != EBuildingType::Home)
    return;
  add(run->ListChooseBuff);
  for (int id : run->ListExtraBuff) actor.AddBuff(id);
  add(standing);
  AddTimedGains(actor);
}

void BattleBuffs::AddTimedGains(ActorBase& actor) {
  const auto gains = _mode->player.TimedGains();
  // The next level of a boost takes the place of the last one.
  for (const LimitGainCfg& row : LimitGainConfig::GetList())
    if (std::none_of(gains.begin(), gains.end(), [&](const auto& gain) { return gain.first == row.Buff; }))
      actor.RemoveBuff(row.Buff);
  for (const auto& [id, seconds] : gains)
    if (const BuffCfg* buff = BuffConfig::Get(id); buff && IsBoundTo(buff->BindType, buff->BindID, actor))
      actor.AddBuff(id, nullptr, seconds);
}

std::vector<BuffBase*> BattleBuffs::GetBuffListByTarget(int id, EBuffTargetType type) const {
  std::vector<BuffBase*> buffs;
  const auto add = [&](const ActorBase& actor) {
    const std::vector<BuffBase*> own = actor.GetBuffListByTarget(id, type);
    buffs.insert(buffs.end(), own.begin(), own.end());
  };
  for (const ActorHeroBase* hero : _mode->actors.heroes.All()) add(*hero);
  if (_mode->buildings.Home()) add(*_mode->buildings.Home());
  return buffs;
}

SkillBase* BattleBuffs::GetSkill(int skill, int insID) const {
  ActorBase* actor = _mode->actors.GetActor(insID);
  const bool hasSkills =
      actor && actor->ActorType() != EActorType::TowerSummon && actor->ActorType() != EActorType::Wall;
  if (!hasSkills) actor = _mode->buildings.Home();
  return actor ? actor->GetSkill(skill) : nullptr;
}

// ---- cards

void BattleBuffs::Choose(int mast) {
  BattleModule::Instance().OweChoice(mast);
  if (_mode->State() <= EBattleState::Battle && !_mode->IsBetweenWaves()) OpenChoice();
}

bool BattleBuffs::OpenChoice() {
  const std::vector<int>& owed = BattleModule::Instance().Data()->OwedChoices;
  const bool isFull = BattleModule::Instance().IsExpFull();
  if (!isFull && owed.empty()) return false;
  _mode->SetState(EBattleState::RandBuff);
  BattleModule::Instance().RefreshRandBuff(true, isFull ? 0 : owed[0]);
  _mode->OpenChoice();
  return true;
}

void BattleBuffs::CheckChoice() {
  if (_mode->State() != EBattleState::Battle || _mode->IsBetweenWaves()) return;
  // Nobody needs a card after the last enemy.
  const bool isOver = _mode->Wave() >= _mode->WaveMax() && _mode->IsCleared();
  if (!isOver) OpenChoice();
}

void BattleBuffs::DropUsed(std::vector<int>& buffs) {
  std::erase_if(buffs, [](int id) {
    const BuffCfg* buff = BuffConfig::Get(id);
    return buff && buff->IsDisposable;
  });
}

void BattleBuffs::OnChooseBuff(std::vector<int>& buffs) {
  for (int id : std::vector(buffs)) AddBuff(id, 0, nullptr);
  DropUsed(buffs);
  BattleModule::Instance().ChooseBuff(buffs);
  if (_mode->State() != EBattleState::RandBuff && _mode->BattleType() != EBattleType::Dragon) return;
  _mode->SetState(EBattleState::Battle);
  if (!BattleModule::Instance().Data()->OwedChoices.empty()) CheckChoice();
}
