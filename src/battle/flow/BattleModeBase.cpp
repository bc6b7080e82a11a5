#include "battle/flow/BattleModeBase.h"

#include "battle/buildings/ActorHome.h"
#include "battle/buildings/BattleView.h"
#include "battle/buildings/ClickAndDragHandler.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleLook.h"
#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/field/ActorDropBox.h"
#include "battle/field/ActorWall.h"
#include "battle/flow/ComeAndGo.h"
#include "battle/heroes/ActorHeroBase.h"
#include "battle/run/BattleModule.h"
#include "battle/towers/ActorTowerSummonBase.h"
#include "config/ConstValue.h"
#include "engine/ObjectPool.h"
#include "engine/Screen.h"
#include "engine/Time.h"
#include "framework/DelayTimer.h"
#include "framework/EffectManager.h"
#include "framework/GameEvents.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/ADManager.h"

class UIBackground;
class UIBattleWindow;
class RewardsShowPop;
class UIChooseBuffPop;
class UILevelPreviewWindow;
class UIMainWindow;
class UIRevivePop;
class UISettlePop;

namespace {
constexpr int DEFENCE_CARDS = 3;

constexpr std::string_view STATE_NAMES[] = {"None",     "Wait",     "Start",    "Battle",
                                            "Building", "RandBuff", "HomeDead", "Settle"};
std::string_view NameOf(EBattleState state) { return STATE_NAMES[static_cast<int>(state)]; }

BattleModule& Run() { return BattleModule::Instance(); }
}  // namespace

BattleModeBase::BattleModeBase(EBattleType type)
    : buildings(life), waves(*this), buffs(life), cards(*this), player(type), _battleType(type) {
  BattleEvent::AddEvent<EBattleEvent::OnDead>(life, [this](DamageData& hit) { OnDead(hit); });
  ClickAndDragHandler::Watch(life);
  BattleEvent::AddEvent<EBattleEvent::RemoveActor>(life, ComeAndGo::Remove);
}
BattleModeBase::~BattleModeBase() = default;

// ---- from the start to the first wave

bool BattleModeBase::Start(int levelID) {
  UIManager::CloseAll();
  UIManager::LeaveMain(life);
  _levelID = levelID;
  waves.interval = ConstValue::EnemyCreateInterval;
  buffs.standing = player.StandingBuffs(levelID);
  OnStart();
  Run().SetWorld(this);
  if (!Run().CreateBattleData(_battleType, levelID, player.LockBonus())) return false;
  const bool isNew = Run().Data()->State == EBattleState::None;
  if (!isNew) BattleBuffs::DropUsed(buffs.standing);  // the run has had those
  _wave = Run().Data()->Wave;
  SetSpeed(isNew ? player.SpeedIndex() : Run().Data()->Speed);
  if (!buildings.LoadMap()) {
    Log::Error("level {0} has no home", levelID);
    return false;
  }
  ComeAndGo::RaiseWalls();
  // A choice of cards asks for heroes; who comes while the player builds has to know that he does.
  const bool isBuilding = Run().Data()->State == EBattleState::Building;
  if (!isBuilding) ComeAndGo::CreateHeroes();
  if (!RecoverState()) return false;
  if (isBuilding) ComeAndGo::CreateHeroes();
  UIManager::OpenWindow<UIBattleWindow>(EWindowLayer::Base);
  if (_state == EBattleState::Start && _battleType == EBattleType::Main && player.CurrLevel() > 1)
    UIManager::OpenWindow<UILevelPreviewWindow>(EWindowLayer::Popup);
  return true;
}

// Where the run was left. A wave begins anew. False if it is over.
bool BattleModeBase::RecoverState() {
  const EBattleState saved = Run().Data()->State;
  switch (saved) {
    case EBattleState::Settle: return false;
    case EBattleState::Building:
      CreateWave(true, true);
      buildings.UpdateMap();  // the ground shows what it shows to who builds
      return true;
    case EBattleState::Battle:
    case EBattleState::RandBuff:
      CreateWave(true, false);
      buildings.CreateHole();
      if (saved == EBattleState::RandBuff && cards.OpenChoice()) return true;
      SetState(EBattleState::Battle, true);
      GlobalEvent::DispatchEvent<EGameEvent::BattleWaveStart>();
      return true;
    default: SetState(EBattleState::Start, saved != EBattleState::None); return true;
  }
}

void BattleModeBase::SetState(EBattleState state, bool isRecover) {
  Log::Info("=====设置战斗状态: {0} -> {1}", NameOf(_state), NameOf(state));
  const EBattleState before = std::exchange(_state, state);
  _standstill.End();
  if (state >= EBattleState::RandBuff) GameTime::Pause(_standstill, NameOf(state));
  _fight.End();
  if (state == EBattleState::Battle || state >= EBattleState::HomeDead) UIManager::HoldPops(_fight);
  if (state == EBattleState::Building && !_found.empty()) DelayTimer::Add(life, 1, true, [this] { TellFound(); });
  buildings.ShowMarks();
  if (before == EBattleState::Building && state == EBattleState::Battle) waves.ClearRaidArrows();
  BattleView::Instance().OnBattleState(state);
  if (!isRecover) Run().SetState(state);
}

void BattleModeBase::OnUpdate() {
  if (_state == EBattleState::Battle) {
    _battleTime += GameTime::Delta();
    CreateQueueEnemy();
    if (_state == EBattleState::Battle && GameTime::Now() > _checkSettleTime) {
      DelaySettle();
      CheckSettle();
    }
  } else if (_state == EBattleState::Start) {
    _battleTime += GameTime::Delta();
    if (_battleTime > _startTime) CreateWave(_wave > 0, true);
  } else if (_state == EBattleState::Building) {
    buildings.SaveChanges();
  }
  BattleEvent::DispatchEvent<EBattleEvent::Update>();
}

// ---- waves

void BattleModeBase::CreateWave(bool isRecover, bool needBuilding) {
  for (ActorTowerSummonBase* unit : std::vector(actors.summons.All().begin(), actors.summons.All().end()))
    if (unit->IfWaveClean()) actors.summons.Remove(*unit);
  CollectBoxes();
  waves.Begin();
  buildings.mergeCount = 0;
  if (!isRecover) Run().UpdateWave(++_wave);
  GlobalEvent::DispatchEvent<EGameEvent::BattleWave>(false, isRecover);
  if (needBuilding) Building(isRecover);
}

// What the player left lying about is his as well.
void BattleModeBase::CollectBoxes() {
  const std::vector<RewardShow> rewards = ActorDropBox::TakeAll();
  for (const RewardShow& reward : rewards) DropReward(reward.ID, reward.Num, Screen::Size() / 2.f, 10, true);
  _found.insert(_found.end(), rewards.begin(), rewards.end());
}

// While he builds, when nothing else is open. Who fights again sooner is told of all at once after a later wave.
void BattleModeBase::TellFound() {
  if (_state != EBattleState::Building || _found.empty()) return;
  UIManager::PushPop<RewardsShowPop>(0, false, MergeRewardShow(std::exchange(_found, {})));
}

void BattleModeBase::Building(bool isRecover) {
  if (_state > EBattleState::Battle) return;
  buildings.SetTowerDefaultState();
  if (isRecover) {
    buildings.ShowOffers();
  } else {
    Run().ResetWaveBoxCount();
    Run().RefreshRandBuilding(false, true);
  }
  buildings.CreateStorage();
  buildings.ClearHole();
  SetState(EBattleState::Building, isRecover && Run().Data()->State == EBattleState::Building);
}

void BattleModeBase::Continue() {
  if (_state != EBattleState::Building && _state != EBattleState::HomeDead) return;
  ClickAndDragHandler::PutDownAll();
  Run().SaveBuilding();
  buildings.ClearStandby();
  buildings.ClearStorage();
  buildings.SetTowerDefaultState();
  buildings.UpdateMap();
  buildings.CreateHole();
  SetState(EBattleState::Battle);
  buildings.ClearCD();
  cards.CheckChoice();
  GlobalEvent::DispatchEvent<EGameEvent::BattleWaveStart>();
}

void BattleModeBase::OnDead(const DamageData& hit) {
  if (_state == EBattleState::Settle) return;
  if (const ActorHome* home = buildings.Home(); home && home->InsID() == hit.TargetID) return OnHomeDead();
  ActorEnemyBase* enemy = actors.enemies.Find(hit.TargetID);
  if (!enemy) return ComeAndGo::Remove(hit.TargetID);
  const float exp = enemy->Exp();
  const glm::vec2 place = BattleRoot::WorldPosToScreen(enemy->WorldPos());
  actors.enemies.Remove(*enemy);
  Run().CountKill();
  if (exp > 0) DropReward(RunProp::SPARKS, static_cast<int>(std::floor(exp * 100)), place, 1);
  DelaySettle();
}

void BattleModeBase::DelaySettle() { _checkSettleTime = GameTime::Now() + ConstValue::SettleDelayTime; }

bool BattleModeBase::IsCleared() const { return actors.enemies.Empty() && waves.IsEmpty(); }

void BattleModeBase::CheckSettle() {
  if (!IsCleared()) return;
  GlobalEvent::DispatchEvent<EGameEvent::BattleWaveComplete>(_levelID, _wave);
  if (_wave >= _waveMax) return Settle(true);
  ADManager::ShowInterstitialAd("n_waveComplete");
  player.PassWave(_levelID, _wave);
  _isBetweenWaves = true;
  CreateWave(false, true);
  _isBetweenWaves = false;
}

void BattleModeBase::OnEnemyCreate(ActorEnemyBase& enemy) {
  GlobalEvent::DispatchEvent<EGameEvent::BattleEnemyCreate>(enemy);
}

std::string BattleModeBase::GetShowWave() const { return Util::GetLocalize("Level_Wave", _wave, _waveMax); }

std::vector<EEnemyType> BattleModeBase::TypesOf(std::span<const int> monsters) {
  std::vector<EEnemyType> types;
  for (int id : monsters) {
    const MonsterCfg* monster = MonsterConfig::Get(id);
    const MonsterInfoCfg* info = monster ? MonsterInfoConfig::Get(monster->MonsterInfoId) : nullptr;
    if (info && std::find(types.begin(), types.end(), info->Type) == types.end()) types.push_back(info->Type);
  }
  return types;
}

// ---- the end

void BattleModeBase::OnHomeDead() {
  if (_state != EBattleState::HomeDead) ::Start(life, WaitForRevive());
}

Task<> BattleModeBase::WaitForRevive() {
  SetState(EBattleState::HomeDead);
  co_await UnscaledSeconds(2);
  if (_state != EBattleState::HomeDead) co_return;
  if (!player.CanRevive()) co_return Settle(false);
  UIManager::OpenWindow<UIRevivePop>(EWindowLayer::Popup);
}

void BattleModeBase::Revive() {
  if (!buildings.Home()) return;
  PlayAudio(EAudio::Revive);
  buildings.Home()->Revive();
  player.ResetRefreshTimes();
  GlobalEvent::DispatchEvent<EGameEvent::BattleWave>(true, false);
  Continue();
}

void BattleModeBase::Settle(bool isWin) {
  if (_state == EBattleState::None || _state == EBattleState::Settle) return;
  SetState(EBattleState::Settle);
  UIManager::CloseWindow<UIChooseBuffPop>();  // the last hit may come in the same frame as the cards
  const Settlement result = Run().Settle(isWin, player.TopWave(_levelID));
  if (result.box > 0) Run().AddSettleReward(player.OpenBox(result.box));
  player.PassLevel(_levelID, isWin, result);
  // What still lies about is among what the level pays, but for what is only good in a run.
  std::vector<RewardShow> boxes = ActorDropBox::TakeAll();
  std::erase_if(boxes, [](const RewardShow& reward) { return RunProp::Is(reward.ID); });
  Run().AddSettleReward(boxes);
  if (isWin) {  // time stands still, and what is in the air would hang there
    buildings.SetTowerDefaultState();
    ComeAndGo::ClearShots();
  }
  GlobalEvent::DispatchEvent<EGameEvent::BattleSettle>(_battleType, _levelID, isWin);
  BattleEvent::DispatchEvent<EBattleEvent::OnSettle>();
  DelayTimer::Add(life, 1, true, [isWin] { UIManager::OpenWindow<UISettlePop>(EWindowLayer::Popup, isWin); });
}

void BattleModeBase::Out() {
  SetState(EBattleState::None);
  ComeAndGo::Clear();
  buildings.Clear();
  waves.Clear();
  life.End();
  actors.life.End();
  Run().ClearBattleData();
  Run().SetWorld(nullptr);
  ComeAndGo::ClearShots();
  BattleRoot::Instance().HideMap();
  EffectManager::ClearUsing();
  ObjectPool::ClearAll();
  BattleEvent::Clear();
  GameTime::SetSpeed(1);
  UIManager::CloseAll();
  UIManager::OpenWindow<UIBackground>(EWindowLayer::Background);
  UIManager::OpenWindow<UIMainWindow>(EWindowLayer::Normal);
}

void BattleModeBase::OpenChoice() { UIManager::OpenWindow<UIChooseBuffPop>(EWindowLayer::Popup); }

// ---- what the run asks

// With the place to which the player has led his heroes, and walls that outlast their wave.
void BattleModeBase::SaveBoard(BattleData& run) const {
  buildings.SaveBoard(run);
  const auto heroes = actors.heroes.All();
  if (const std::size_t middle = heroes.size() / 2; !heroes.empty() && heroes[middle]->WasLed())
    run.MapData.heroIndex = GetGridIndexByPos(heroes[middle]->Post());
  if (_state != EBattleState::Building) return;
  run.Walls.clear();
  for (const ActorWall* wall : actors.walls.All())
    run.Walls.push_back({GetGridIndexByPos(wall->WorldPos()), wall->Hp(), wall->GetHpMax(), wall->SecondsLeft()});
}

int BattleModeBase::CountBuildings(int towerKind) const {
  const auto all = actors.buildings.All();
  return static_cast<int>(std::count_if(all.begin(), all.end(), [=](const ActorBuilding* building) {
    return building->InBattle() && building->BuildingType() == EBuildingType::Tower &&
           building->Cfg().BindID == towerKind;
  }));
}
// True without heroes.
bool BattleModeBase::HeroesHaveSkill(int skill) const {
  const auto heroes = actors.heroes.All();
  return std::all_of(heroes.begin(), heroes.end(), [=](ActorHeroBase* hero) { return hero->GetSkill(skill); });
}
float BattleModeBase::HomeHealth() const { return buildings.Home() ? buildings.Home()->HpPercent() : 0; }

// ---- speed and drops

void BattleModeBase::SetSpeed(int index) {
  if (index < 0 || index >= static_cast<int>(std::size(BattleManager::SPEED))) return;
  _speedIndex = index;
  GameTime::SetSpeed(BattleManager::SPEED[index]);
  Run().SetSpeed(index);
  GlobalEvent::DispatchEvent<EGameEvent::BattleSpeedChange>();
}

void BattleModeBase::DropReward(int prop, int num, glm::vec2 screenPos, int max, bool isOnce) {
  if (!isOnce) num = Run().TakeDue(prop, num);
  if (num <= 0 || max <= 0) return;
  const bool isOfRun = Run().AddDropReward(prop, num);  // first: its counter may be a new one
  GlobalEvent::DispatchEvent<EGameEvent::BattleDrop>(prop, num, max, screenPos);
  if (isOfRun) return;
  if (prop == RunProp::CHOICE || prop == RunProp::DEFENCE_CHOICE)
    return cards.Choose(prop == RunProp::CHOICE ? 0 : DEFENCE_CARDS);
  player.AddProp(prop, num);
  Run().SaveCache();  // that it was paid
}
