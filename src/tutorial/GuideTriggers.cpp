#include "tutorial/GuideTriggers.h"

#include <glm/geometric.hpp>

#include "battle/board/BattleMap.h"
#include "battle/buildings/ActorRoad.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/BattleActors.h"
#include "battle/run/BattleModule.h"
#include "battle/run/BuildingOffers.h"
#include "battle/towers/ActorTower.h"
#include "config/Levels.h"
#include "framework/UIManager.h"
#include "player/LevelModule.h"
#include "player/TalentModule.h"
#include "player/TimesModule.h"
#include "player/TowerModule.h"
#include "player/UnlockManager.h"
#include "tutorial/GuideTargets.h"

namespace {
constexpr std::string_view MENU = "UIMainWindow", FIRST_PAGE = "UILevelWindow";

// What has nothing to do with a battle that may end.
bool IsOfMenu(EGuideTriggerType type) {
  return type == EGuideTriggerType::TowerCanUp || type == EGuideTriggerType::LevelPassed ||
         type == EGuideTriggerType::FunctionUnlock;
}
int First(const std::vector<int>& parameters) { return parameters.empty() ? 0 : parameters[0]; }

const WaveCfg* CurWave() {
  const BattleData* run = BattleModule::Instance().Data();
  return run && run->Type == EBattleType::Main ? GetWaveCfg(*run) : nullptr;
}

// "Scene/Map/grid_12" is cell 12.
int CellOf(std::string_view path) { return std::atoi(std::string(path.substr(path.rfind('_') + 1)).c_str()); }

GuideModule& Guide() { return GuideModule::Instance(); }

// A later step of the lesson that runs waits for this enemy.
bool IsAwaited(const ActorEnemyBase& enemy) {
  const GuideCfg* step = Guide().Running() ? Guide().GuideCfg() : nullptr;
  const GuideTriggerCfg* trigger = step ? GuideTriggerConfig::Get(step->TriggerId) : nullptr;
  return trigger && trigger->Type == EGuideTriggerType::CreateMonster && First(trigger->Parameter) == enemy.CfgID();
}
void EndStep(EGuideEnd by) {
  if (Guide().Running() && Guide().GuideCfg()->EndsBy == by) GlobalEvent::DispatchEvent<EGameEvent::CurrGuideOver>();
}
}  // namespace

void GuideTriggers::InitData() {
  AddListener<EGameEvent::BattleWave>([this] { Start(_battle, OnWave()); });
  AddListener<EGameEvent::WindowOpen>([this](std::string_view window) {
    if (window != MENU) return;
    OnBattleOver();
    TryMain();
  });
  AddListener<EGameEvent::WindowClose>([this] { TryMain(); });
  AddListener<EGameEvent::FunctionUnlock>([this](int id) {
    TryStartGroup(EGuideTriggerType::FunctionUnlock, [id](const Parameters& is) { return First(is) == id; });
  });
  AddListener<EGameEvent::BattleNew>([this] {
    OnBattleOver();
    ListenToBattle();
  });
  AddListener<EGameEvent::BattleState>([this] {
    const BattleData* run = BattleModule::Instance().Data();
    if (!run) return;
    TryStartGroup(EGuideTriggerType::BattleState, [level = run->Level, state = run->State](const Parameters& is) {
      return is == Parameters{level, static_cast<int>(state)};
    });
  });
  AddListener<EGameEvent::BattleWaveStart>([] {  // nobody reads a remark about building any more
    if (Guide().GuideCfg() && Guide().GuideCfg()->GuideType == EGuideType::None)
      GlobalEvent::DispatchEvent<EGameEvent::CurrGuideOver>();
  });
  AddListener<EGameEvent::BattleNewBuilding>([this] { CheckMerge(); });
  AddListener<EGameEvent::BattleBuildingNoValidGrid>([this] { OnNoValidGrid(); });
  AddListener<EGameEvent::GuideGroupCompleted>([this] { TryMain(); });
  ListenToBattle();
}

// It may still begin.
static bool IsOpen(const GuideModule::Lesson& lesson) {
  if (!Guide().IfGuideIsComplete(lesson.group)) return true;
  const GuideTriggerCfg& trigger = *lesson.trigger;
  // Who has not won a level yet is told about its waves each time.
  return trigger.Repeat == 1 || (trigger.Type == EGuideTriggerType::Wave &&
                                 LevelModule::Instance().GetLevelStar(First(trigger.Parameter) / 100) == 0);
}

static bool HasNeeds(const GuideCfg& step) {
  return !std::count(step.Needs.begin(), step.Needs.end(), EGuideNeed::FirstTalent) ||
         TalentModule::Instance().CanUnlock(TalentConfig::GetList().front().ID, true);
}

bool GuideTriggers::CanTrigger(const Lesson& lesson, const Test& test) const {
  const GuideTriggerCfg& trigger = *lesson.trigger;
  return IsOpen(lesson) && (!test || test(trigger.Parameter)) && HasNeeds(*lesson.steps.front()) &&
         (!trigger.TimesID || TimesModule::GetTimes(trigger.TimesID) > 0);
}

void GuideTriggers::TryStartGroup(EGuideTriggerType type, Test test) {
  if (Guide().Running() || !Guide().IsOpenGuide()) return;
  for (const Lesson& lesson : Guide().Lessons())
    if (lesson.trigger && lesson.trigger->Type == type && CanTrigger(lesson, test)) {
      if (std::find(_waiting.begin(), _waiting.end(), lesson.group) == _waiting.end())
        Start(IsOfMenu(type) ? life : _battle, StartGroup(&lesson, std::move(test)));
      return;
    }
}

Task<> GuideTriggers::StartGroup(const Lesson* lesson, Test test) {
  struct Waiting {  // also if the battle ends meanwhile
    std::vector<int>& groups;
    int group;
    ~Waiting() { std::erase(groups, group); }
  } waiting{_waiting, lesson->group};
  _waiting.push_back(lesson->group);
  const GuideCfg& entry = *lesson->steps.front();
  const int delay = lesson->trigger->Delay;
  // Nobody is called away from a page of the menu, unless that is what the lesson is about.
  const auto isAtHand = [&] {
    return !IsOfMenu(lesson->trigger->Type) || UIManager::GetOpenedWindow(FIRST_PAGE) ||
           std::any_of(lesson->steps.begin() + 1, lesson->steps.end(), [](const GuideCfg* step) {
             return step->UIName != MENU && UIManager::GetOpenedWindow(step->UIName);
           });
  };
  const auto isSeen = [&] { return !UIManager::HasNextPop() && GuideTargets::IsFree(entry.UIName) && isAtHand(); };
  do {
    co_await Until(isSeen);
    if (delay > 0) co_await UnscaledSeconds(delay / 1000.);
  } while (!isSeen());
  if (Guide().Running() || !Guide().IsOpenGuide() || !CanTrigger(*lesson, test)) co_return;
  Guide().Begin(*lesson);
}

void GuideTriggers::TryMain() {
  if (!UIManager::GetOpenedWindow(MENU)) return;
  TryStartGroup(EGuideTriggerType::TowerCanUp, [](const Parameters& is) {
    const TowerModule& towers = TowerModule::Instance();
    const auto tower = towers.GetTowerDataByConfigID(First(is));
    return First(is) ? tower && towers.GetTowerUpLevel(*tower, false) > 0 : towers.GetTowerUpRed();
  });
  TryStartGroup(EGuideTriggerType::FunctionUnlock,
                [](const Parameters& is) { return UnlockManager::GetIsUnlockById(First(is)); });
  TryStartGroup(EGuideTriggerType::LevelPassed,
                [](const Parameters& is) { return LevelModule::Instance().IsWon(First(is)); });
}

Task<> GuideTriggers::OnWave() {
  co_await EndOfFrame();  // the new state is known then
  const BattleData* run = BattleModule::Instance().Data();
  const WaveCfg* wave = CurWave();
  if (!wave || run->State != EBattleState::Building) co_return;
  if (const Lesson* lesson = Guide().Running(); lesson && lesson->trigger->Type == EGuideTriggerType::Wave)
    if (First(lesson->trigger->Parameter) < wave->ID) Guide().CompleteCurrGroup();
  TryStartGroup(EGuideTriggerType::Wave, [](const Parameters& is) { return CurWave() && First(is) == CurWave()->ID; });
}

void GuideTriggers::OnNoValidGrid() {
  const auto all = BattleManager::Actors().buildings.All();
  const bool hasRoad = std::any_of(all.begin(), all.end(), [](const ActorBuilding* building) {
    return building->InStandby() && building->BuildingType() == EBuildingType::Road;
  });
  if (hasRoad) return TryStartGroup(EGuideTriggerType::NoGridOnRoadAvailable, {});
  const BattleData* run = BattleModule::Instance().Data();
  const LevelCfg* level = run ? LevelConfig::Get(run->Level) : nullptr;
  if (level && level->ShowGetLine && TimesModule::GetMaxTimesByAd(EAd::Road) > 0)
    TryStartGroup(EGuideTriggerType::NoGridOnRoadAdAvailable, {});
}

void GuideTriggers::OnBattleOver() {
  _battle.End();
  if (const Lesson* lesson = Guide().Running(); lesson && !IsOfMenu(lesson->trigger->Type)) Guide().CompleteCurrGroup();
}

// The events of a battle forget their listeners when it ends.
void GuideTriggers::ListenToBattle() {
  Log::Info("GuideModule RegisterBattleEvents");
  _battleEvents.End();
  BattleEvent::AddEvent<EBattleEvent::CreateMonster>(_battleEvents, [this](ActorEnemyBase& enemy, bool) {
    TryStartGroup(EGuideTriggerType::CreateMonster,
                  [id = enemy.CfgID()](const Parameters& is) { return First(is) == id; });
    if (IsAwaited(enemy)) Start(enemy.life, ShowWhenNear(&enemy));
  });
  BattleEvent::AddEvent<EBattleEvent::DoSkillActive>(_battleEvents, [] { EndStep(EGuideEnd::Skill); });
  BattleEvent::AddEvent<EBattleEvent::PlaceBuilding>(_battleEvents,
                                                     [this](ActorBuilding& building) { OnPlaceBuilding(building); });
  BattleEvent::AddEvent<EBattleEvent::OnHpChange>(_battleEvents,
                                                  [this](DamageData& hit, double, double) { OnHpChange(hit); });
}

// A hundred times a second in a late battle, and once in a player's life worth more than a glance.
void GuideTriggers::OnHpChange(const DamageData& hit) {
  constexpr EGuideTriggerType TYPE = EGuideTriggerType::MonsterHpChange;
  if (Guide().Running() || std::none_of(Guide().Lessons().begin(), Guide().Lessons().end(), [&](const Lesson& lesson) {
        return lesson.trigger && lesson.trigger->Type == TYPE && IsOpen(lesson);
      }))
    return;
  if (const ActorBase* actor = BattleManager::GetActor(hit.TargetID))
    TryStartGroup(TYPE, [id = actor->CfgID(), health = actor->HpPercent()](const Parameters& is) {
      return is.size() > 1 && is[0] == id && health < static_cast<float>(is[1]) / 10000;
    });
}

void GuideTriggers::OnPlaceBuilding(const ActorBuilding& building) {
  const GuideCfg* step = Guide().GuideCfg();
  if (!step) return;
  const auto& cells = step->MovePath;
  Log::Info("OnPlaceBuilding: {0}, Guide: {1}, IsStartGuide: {2} MovePath: {3} Grid: {4}", building.CfgID(), step->ID,
            Guide().IsStartGuide(), fmt::join(cells, " "), fmt::join(building.Place().cells, " "));
  if (step->GuideType < EGuideType::Click || !Guide().IsStartGuide() || building.InStandby()) return;
  if (cells.empty() || std::any_of(cells.begin(), cells.end(),
                                   [&](const std::string& cell) { return building.ContainsIndex(CellOf(cell)); }))
    GlobalEvent::DispatchEvent<EGameEvent::CurrGuideOver>();
}

void GuideTriggers::CheckMerge() {
  const auto all = BattleManager::Actors().buildings.All();
  if (std::any_of(all.begin(), all.end(), [](const ActorBuilding* building) {
        const auto* tower = dynamic_cast<const ActorTower*>(building);
        return tower && tower->Quality() > 1;
      }))
    EndStep(EGuideEnd::Merge);
}

// Where the Keeper's Comet falls, or when he may not come that far.
Task<> GuideTriggers::ShowWhenNear(Ref<const ActorEnemyBase> boss) {
  constexpr float NEAR = 1.7f, WEAK = .5f;
  co_await Until([boss] {
    return boss->HpPercent() < WEAK || glm::distance(boss->WorldPos(), BattleManager::Map().ViewRect().Centre()) < NEAR;
  });
  GlobalEvent::DispatchEvent<EGameEvent::StartGuide>();
}

EXPORT_MODULE(GuideTriggers)
