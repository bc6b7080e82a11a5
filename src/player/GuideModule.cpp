#include "player/GuideModule.h"

#include "battle/controller/BattleModule.h"
#include "battle/controller/BuildingOffers.h"
#include "battle/core/ActorRoad.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/towers/ActorTower.h"
#include "config/Levels.h"
#include "framework/WindowBase.h"
#include "player/LevelModule.h"
#include "player/TimesModule.h"
#include "player/TowerModule.h"
#include "player/UnlockManager.h"

namespace {
constexpr int MERGE_STEP = 10202;  // over once two towers have become one
constexpr int ROAD_AD = 2001;
constexpr std::string_view MENU = "UIMainWindow";

// What has nothing to do with a battle that may end.
bool IsOfMenu(EGuideTriggerType type) {
  return type == EGuideTriggerType::TowerCanUp || type == EGuideTriggerType::LevelPassed ||
         type == EGuideTriggerType::FunctionUnlock;
}
int First(const GuideModule::Parameters& parameters) { return parameters.empty() ? 0 : parameters[0]; }

const WaveCfg* CurWave() {
  const BattleData* run = BattleModule::Instance().Data();
  return run && run->Type == EBattleType::Main ? GetWaveCfg(*run) : nullptr;
}

// "Scene/Map/grid_12" is cell 12.
int CellOf(std::string_view path) { return std::atoi(std::string(path.substr(path.rfind('_') + 1)).c_str()); }

// On its way to a place where it stays, itself or the view of the board.
bool IsMoving(const Object* object) {
  if (BattleManager::BattleMode() && Tween::IsMoving(BattleRoot::Instance().sceneCamera->object)) return true;
  for (; object; object = object->Parent())
    if (Tween::IsMoving(object, false)) return true;
  return false;
}

// The player sees it, and nothing is about to cover it.
bool IsFree(std::string_view name) {
  const Object* root = GuideModule::FindRoot(name);
  if (!root || !UIManager::GetOpenedWindow("GuideWindow") || UIManager::HasOpeningWindow()) return false;
  const WindowBase* window = root->Get<WindowBase>();
  return !UIManager::HasUpUI(window ? window->MaxOrder() : UIManager::GetMaxOrder(EWindowLayer::Base));
}
}  // namespace

// ---- where the player is

void GuideModule::InitData() {
  Log::Info("GuideModule.InitData");
  _lessons.clear();
  for (const ::GuideCfg& step : GuideConfig::GetList()) {
    const GuideTriggerCfg* trigger = GuideTriggerConfig::Get(step.TriggerId);
    auto lesson =
        std::find_if(_lessons.begin(), _lessons.end(), [&](const Lesson& l) { return l.group == step.Group; });
    if (lesson == _lessons.end())
      lesson = _lessons.insert(lesson, {step.Group, trigger ? trigger->Type : EGuideTriggerType::None, {}});
    lesson->steps.push_back(&step);
  }
  const Lesson* interrupted = Find(CurrGuideGroup());
  _currGuideId.Set(interrupted ? interrupted->steps.front()->ID : 0);
  if (!interrupted) _currGuideGroup.Set(0);

  AddListener<EGameEvent::CurrGuideOver>([this] { OnCurrGuideOver(); });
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
  AddListener<EGameEvent::BattleWaveStart>([this] {  // nobody reads a remark about building any more
    if (GuideCfg() && GuideCfg()->GuideType == EGuideType::None)
      GlobalEvent::DispatchEvent<EGameEvent::CurrGuideOver>();
  });
  AddListener<EGameEvent::BattleNewBuilding>([this] { CheckMerge(); });
  AddListener<EGameEvent::BattleBuildingNoValidGrid>([this] { OnNoValidGrid(); });
  ListenToBattle();
}

const GuideModule::Lesson* GuideModule::Find(int group) const {
  const auto found =
      std::find_if(_lessons.begin(), _lessons.end(), [&](const Lesson& lesson) { return lesson.group == group; });
  return found == _lessons.end() ? nullptr : &*found;
}

void GuideModule::SetOpenGuide(bool on) {
  _isOpenGuide.Set(on);
  if (!on) CompleteCurrGroup();
}

void GuideModule::ClearGuideData() {
  _currGuideGroup.Set(0);
  _currGuideId.Set(0);
  _isOpenGuide.Set(true);
  _completedGroups.Clear();
  _isRunning = _isStartGuide = false;
  Log::Info("------clear guide data-----");
}

// ---- what begins a lesson

bool GuideModule::IsOpen(const Lesson& lesson) const {
  if (!IfGuideIsComplete(lesson.group)) return true;
  const GuideTriggerCfg& trigger = *GuideTriggerConfig::Get(lesson.steps.front()->TriggerId);
  // Who has not won a level yet is told about its waves each time.
  return trigger.Repeat == 1 || (trigger.Type == EGuideTriggerType::Wave &&
                                 LevelModule::Instance().GetLevelStar(First(trigger.Parameter) / 100) == 0);
}

bool GuideModule::CanTrigger(const Lesson& lesson, const Test& test) const {
  const GuideTriggerCfg& trigger = *GuideTriggerConfig::Get(lesson.steps.front()->TriggerId);
  return IsOpen(lesson) && (!test || test(trigger.Parameter)) &&
         (!trigger.TimesID || TimesModule::GetTimes(trigger.TimesID) > 0);
}

void GuideModule::TryStartGroup(EGuideTriggerType type, Test test) {
  if (_isRunning || !IsOpenGuide()) return;
  for (const Lesson& lesson : _lessons)
    if (lesson.type == type && CanTrigger(lesson, test)) {
      if (std::find(_waiting.begin(), _waiting.end(), lesson.group) == _waiting.end())
        Start(IsOfMenu(type) ? life : _battle, StartGroup(&lesson, std::move(test)));
      return;
    }
}

Task<> GuideModule::StartGroup(const Lesson* lesson, Test test) {
  struct Waiting {  // also if the battle ends meanwhile
    std::vector<int>& groups;
    int group;
    ~Waiting() { std::erase(groups, group); }
  } waiting{_waiting, lesson->group};
  _waiting.push_back(lesson->group);
  const ::GuideCfg& entry = *lesson->steps.front();
  const int delay = GuideTriggerConfig::Get(entry.TriggerId)->Delay;
  const auto isSeen = [&] { return !UIManager::HasNextPop() && IsFree(entry.UIName); };
  do {
    co_await Until(isSeen);
    if (delay > 0) co_await UnscaledSeconds(delay / 1000.);
  } while (!isSeen());
  if (_isRunning || !IsOpenGuide() || !CanTrigger(*lesson, test)) co_return;
  _isRunning = true;
  _currGuideGroup.Set(lesson->group);
  ShowStep(entry);
}

void GuideModule::TryMain() {
  if (!UIManager::GetOpenedWindow(MENU)) return;
  TryStartGroup(EGuideTriggerType::TowerCanUp, [](const Parameters& is) {
    const TowerModule& towers = TowerModule::Instance();
    const auto tower = towers.GetTowerDataByConfigID(First(is));
    return First(is) ? tower && towers.GetTowerUpLevel(*tower, false) > 0 : towers.GetTowerUpRed();
  });
  TryStartGroup(EGuideTriggerType::FunctionUnlock,
                [](const Parameters& is) { return UnlockManager::GetIsUnlockById(First(is)); });
  TryStartGroup(EGuideTriggerType::LevelPassed,
                [](const Parameters& is) { return First(is) < LevelModule::Instance().CurrLevel(); });
}

Task<> GuideModule::OnWave() {
  co_await EndOfFrame();  // the new state is known then
  const BattleData* run = BattleModule::Instance().Data();
  const WaveCfg* wave = CurWave();
  if (!wave || run->State != EBattleState::Building) co_return;
  if (const Lesson* lesson = Running(); lesson && lesson->type == EGuideTriggerType::Wave)
    if (First(GuideTriggerConfig::Get(lesson->steps.front()->TriggerId)->Parameter) < wave->ID) CompleteCurrGroup();
  TryStartGroup(EGuideTriggerType::Wave, [](const Parameters& is) { return CurWave() && First(is) == CurWave()->ID; });
}

void GuideModule::OnNoValidGrid() {
  const auto all = BattleManager::AllBuilding();
  const bool hasRoad = std::any_of(all.begin(), all.end(), [](const ActorBuilding* building) {
    return building->InStandby() && building->BuildingType() == EBuildingType::Road;
  });
  if (hasRoad) return TryStartGroup(EGuideTriggerType::NoGridOnRoadAvailable, {});
  const BattleData* run = BattleModule::Instance().Data();
  const LevelCfg* level = run ? LevelConfig::Get(run->Level) : nullptr;
  if (level && level->ShowGetLine && TimesModule::GetMaxTimesByAd(ROAD_AD) > 0)
    TryStartGroup(EGuideTriggerType::NoGridOnRoadAdAvailable, {});
}

void GuideModule::OnBattleOver() {
  _battle.End();
  if (const Lesson* lesson = Running(); lesson && !IsOfMenu(lesson->type)) CompleteCurrGroup();
}

// The events of a battle forget their listeners when it ends.
void GuideModule::ListenToBattle() {
  _battleEvents.End();
  BattleEvent::AddEvent<EBattleEvent::CreateMonster>(_battleEvents, [this](ActorEnemyBase& enemy, bool) {
    TryStartGroup(EGuideTriggerType::CreateMonster,
                  [id = enemy.CfgID()](const Parameters& is) { return First(is) == id; });
  });
  BattleEvent::AddEvent<EBattleEvent::PlaceBuilding>(_battleEvents,
                                                     [this](ActorBuilding& building) { OnPlaceBuilding(building); });
  BattleEvent::AddEvent<EBattleEvent::OnHpChange>(_battleEvents,
                                                  [this](DamageData& hit, double, double) { OnHpChange(hit); });
}

// A hundred times a second in a late battle, and once in a player's life worth more than a glance.
void GuideModule::OnHpChange(const DamageData& hit) {
  constexpr EGuideTriggerType TYPE = EGuideTriggerType::MonsterHpChange;
  if (_isRunning || std::none_of(_lessons.begin(), _lessons.end(),
                                 [&](const Lesson& lesson) { return lesson.type == TYPE && IsOpen(lesson); }))
    return;
  if (const ActorBase* actor = BattleManager::GetActor(hit.TargetID))
    TryStartGroup(TYPE, [id = actor->CfgID(), health = actor->HpPercent()](const Parameters& is) {
      return is.size() > 1 && is[0] == id && health < static_cast<float>(is[1]) / 10000;
    });
}

// ---- one step after the other

// A later step with a trigger of its own is shown by whoever that is.
void GuideModule::ShowStep(const ::GuideCfg& step) {
  const bool isFirst = Find(step.Group)->steps.front() == &step;
  _currGuideId.Set(step.ID);
  if (isFirst || !step.TriggerId) GlobalEvent::DispatchEvent<EGameEvent::StartGuide>();
  if (step.AutoCompleteDelay > 0 && CurrGuideId() == step.ID) Start(life, AutoComplete(step.ID));
}

Task<> GuideModule::AutoComplete(int step) {
  co_await Seconds(GuideConfig::Get(step)->AutoCompleteDelay / 1000.);
  if (CurrGuideId() == step) GlobalEvent::DispatchEvent<EGameEvent::CurrGuideOver>();
}

void GuideModule::OnCurrGuideOver() {
  Log::Info("[{0}] OnCurrGuideOver: {1}", GameTime::Frame(), CurrGuideId());
  _isStartGuide = false;
  const Lesson* lesson = Running();
  if (!lesson) return;
  const auto now = std::find(lesson->steps.begin(), lesson->steps.end(), GuideCfg());
  if (now == lesson->steps.end() || now + 1 == lesson->steps.end()) return CompleteCurrGroup();
  ShowStep(**(now + 1));
}

void GuideModule::CompleteCurrGroup() {
  const int group = CurrGuideGroup();
  if (!group) return;
  Log::Info("Guide group {0} completed", group);
  _isRunning = _isStartGuide = false;
  _completedGroups.Add(group);
  _currGuideGroup.Set(0);
  _currGuideId.Set(0);
  GlobalEvent::DispatchEvent<EGameEvent::GuideGroupCompleted>(group);
  TryMain();
}

void GuideModule::OnPlaceBuilding(const ActorBuilding& building) {
  const ::GuideCfg* step = GuideCfg();
  if (!step || step->GuideType < EGuideType::Click || !IsStartGuide() || building.InStandby()) return;
  const auto& cells = step->MovePath;
  if (cells.empty() || std::any_of(cells.begin(), cells.end(),
                                   [&](const std::string& cell) { return building.ContainsIndex(CellOf(cell)); }))
    GlobalEvent::DispatchEvent<EGameEvent::CurrGuideOver>();
}

void GuideModule::CheckMerge() {
  if (CurrGuideId() != MERGE_STEP || !_isRunning) return;
  const auto all = BattleManager::AllBuilding();
  if (std::any_of(all.begin(), all.end(), [](const ActorBuilding* building) {
        const auto* tower = dynamic_cast<const ActorTower*>(building);
        return tower && tower->Quality() > 1;
      }))
    GlobalEvent::DispatchEvent<EGameEvent::CurrGuideOver>();
}

// ---- what a step points at

Object* GuideModule::FindRoot(std::string_view name) {
  if (const WindowBase* window = UIManager::GetOpenedWindow(name)) return window->object;
  Object* object = Scene::Find(name);
  return object && object->IsActive() && !object->Get<WindowBase>() ? object : nullptr;
}

Task<Object*> GuideModule::WaitUI(std::string name, double seconds) const {
  const double end = GameTime::UnscaledNow() + seconds;
  co_await Until([&] { return IsFree(name) || GameTime::UnscaledNow() > end; });
  co_return IsFree(name) ? FindRoot(name) : nullptr;
}

Task<std::vector<Object*>> GuideModule::GetClickTargets() const {
  const ::GuideCfg* step = GuideCfg();
  if (!step) co_return std::vector<Object*>();
  co_return co_await GetTargets(step->UIName, step->ClickPath);
}
Task<std::vector<Object*>> GuideModule::GetMoveTargets() const {
  const ::GuideCfg* step = GuideCfg();
  if (!step) co_return std::vector<Object*>();
  co_return co_await GetTargets(step->UIName, step->MovePath);
}

Task<std::vector<Object*>> GuideModule::GetTargets(std::string root, std::vector<std::string> paths) const {
  constexpr double TO_COME = 5, TO_REST = 3;
  std::vector<Object*> targets;
  for (const std::string& path : paths) {
    // What is hidden in a window cannot be touched; cells of the board are there all the same.
    const auto find = [&]() -> Object* {
      const Object* top = FindRoot(root);
      Object* target = top ? top->Find(path) : nullptr;
      return target && (target->IsActive() || !top->Get<WindowBase>()) ? target : nullptr;
    };
    double end = GameTime::UnscaledNow() + TO_COME;
    co_await Until([&] { return find() || GameTime::UnscaledNow() > end; });
    if (!find()) {
      if (const Object* top = FindRoot(root); top && !top->Find(path))
        Log::Error("在{0}下没找到路径为{1}的物体", root, path);
      break;
    }
    end = GameTime::UnscaledNow() + TO_REST;
    co_await Until([&] { return !IsMoving(find()) || GameTime::UnscaledNow() > end; });
    targets.push_back(find());
  }
  co_await EndOfFrame();
  co_return targets;
}

EXPORT_MODULE(GuideModule)
