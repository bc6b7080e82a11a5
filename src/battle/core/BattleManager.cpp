#include "battle/core/BattleManager.h"

#include "battle/controller/BattleModeMain.h"
#include "battle/controller/BattleModule.h"
#include "battle/controller/LevelReport.h"
#include "battle/core/ActorHome.h"
#include "engine/Retire.h"
#include "engine/Singleton.h"
#include "engine/Time.h"
#include "framework/CrossWindow.h"
#include "framework/GameEvents.h"
#include "framework/UIManager.h"
#include "player/ADManager.h"

class UIMainWindow;

namespace {
struct Running final : Singleton<Running> {
  Life life, interruption;
  std::unique_ptr<BattleModeBase> mode;
};
BattleModeBase* Mode() { return Running::Instance().mode.get(); }

// What the running mode answers; nothing without one.
template <class F>
auto Ask(F question) {
  using Answer = decltype(question(*Mode()));
  return Mode() ? question(*Mode()) : Answer();
}
}  // namespace

// ---- its life

void BattleManager::Init() {
  const Life& life = Running::Instance().life;
  GlobalEvent::AddEvent<EGameEvent::Update>(life, [] {
    if (Mode()) Mode()->OnUpdate();
  });
  // A fight stands still while somebody calls, unless it did so before.
  GlobalEvent::AddEvent<EGameEvent::Interruption>(life, [](bool isOn) {
    Life& interruption = Running::Instance().interruption;
    if (!isOn)
      interruption.End();
    else if (State() == EBattleState::Battle)
      GameTime::Pause(interruption, "interruption");
  });
  LevelReport::Instance();
  const auto tickets = [] {
    const BattleData* run = BattleModule::Instance().Data();
    return Mode() && run ? run->NoADCard : 0;
  };
  ADManager::SetBattleTickets({tickets, [] { return BattleModule::Instance().UseNoAd(); }});
}

void BattleManager::Start(EBattleType type, int level) {
  if (Mode()) {
    Log::Info("------has battle not over");
    return;
  }
  if (type != EBattleType::Main) {
    Log::Error("there is no battle of type {0}", static_cast<int>(type));
    return;
  }
  if (level > 9999) LastPlayedLevel = level;
  // Who begins his first level comes from nowhere, and sees the board at once.
  if (UIManager::IsOpen<UIMainWindow>()) UIManager::Cross().Show();
  Running::Instance().mode = std::make_unique<BattleModeMain>();
  if (!Mode()->Start(level)) return Out();
  UIManager::Cross().Hide(2);
}

void BattleManager::Out() {
  if (!Mode()) return;
  Mode()->Out();
  Retire(std::move(Running::Instance().mode));
  UIManager::Cross().Show();
  UIManager::Cross().Hide(1);
}

BattleModeBase* BattleManager::BattleMode() { return Mode(); }
EBattleState BattleManager::State() { return Mode() ? Mode()->State() : EBattleState::None; }
bool BattleManager::InFight() { return State() == EBattleState::Battle && GameTime::Delta() > 0; }

// ---- what the player does

void BattleManager::SetSpeed(int index) {
  if (Mode()) Mode()->SetSpeed(index);
}
int BattleManager::SpeedIndex() { return Mode() ? Mode()->SpeedIndex() : 0; }
void BattleManager::Continue() {
  if (Mode()) Mode()->Continue();
}
void BattleManager::Revive() {
  if (Mode()) Mode()->Revive();
}
void BattleManager::Settle(bool isWin) {
  if (Mode()) Mode()->Settle(isWin);
}
void BattleManager::Choose(int mast) {
  if (Mode()) Mode()->buffs.Choose(mast);
}

// ---- who is there

ActorHome* BattleManager::Home() { return Mode() ? Mode()->buildings.Home() : nullptr; }
std::span<ActorBuilding* const> BattleManager::AllBuilding() {
  return Ask([](BattleModeBase& m) { return m.actors.buildings.All(); });
}
std::span<ActorHeroBase* const> BattleManager::AllHero() {
  return Ask([](BattleModeBase& m) { return m.actors.heroes.All(); });
}
std::span<ActorEnemyBase* const> BattleManager::AllEnemy() {
  return Ask([](BattleModeBase& m) { return m.actors.enemies.All(); });
}

BattleActors& BattleManager::Actors() {
  static BattleActors nobody;
  return Mode() ? Mode()->actors : nobody;
}
ActorBuilding* BattleManager::GetBuilding(int insID) { return Actors().buildings.Find(insID); }
int BattleManager::CreateEnemy(int monster, glm::vec2 pos, const CreateMonsterInfo& info) {
  return Ask([&](BattleModeBase& m) { return m.waves.CreateEnemy(monster, pos, info); });
}

// ---- buffs and skills

void BattleManager::AddBuff(int buff, int target, DamageData* hit) {
  if (Mode()) Mode()->buffs.AddBuff(buff, target, hit);
}
SkillBase* BattleManager::GetSkill(int skill, int actor) {
  return Ask([&](BattleModeBase& m) { return m.buffs.GetSkill(skill, actor); });
}
SkillBase* BattleManager::CurrActorSkill() {
  return Ask([](BattleModeBase& m) { return m.buffs.CurrActorSkill(); });
}
std::vector<BuffBase*> BattleManager::GetBuffListByTarget(int id, EBuffTargetType type) {
  return Ask([&](BattleModeBase& m) { return m.buffs.GetBuffListByTarget(id, type); });
}

// ---- the board

const BattleMap& BattleManager::Map() {
  static const BattleMap bare;
  return Mode() ? Mode()->buildings.Map() : bare;
}
void BattleManager::UpdateMap(int ignore) {
  if (Mode()) Mode()->buildings.UpdateMap(ignore);
}
ActorTower* BattleManager::GetTower(int cell) {
  return Ask([&](BattleModeBase& m) { return m.buildings.GetTower(cell); });
}
bool BattleManager::CanClearAreaTower(const CellList& cells) {
  return Ask([&](BattleModeBase& m) { return m.buildings.CanClearAreaTower(cells); });
}
void BattleManager::ClearAreaTower(const CellList& cells, int ignore) {
  if (Mode()) Mode()->buildings.ClearAreaTower(cells, ignore);
}
bool BattleManager::MergeTower(int from, int to, int standbyIndex) {
  return Ask([&](BattleModeBase& m) { return m.buildings.MergeTower(from, to, standbyIndex); });
}
std::vector<int> BattleManager::GetMergeTower(int insID) {
  return Ask([&](BattleModeBase& m) { return m.buildings.GetMergeTower(insID); });
}

// ---- the run

std::string BattleManager::GetShowWave() {
  return Ask([](BattleModeBase& m) { return m.GetShowWave(); });
}
const GuideCfg* BattleManager::GuideStep() {
  return Mode() && Mode()->player.IsGuided() ? Mode()->player.GuideStep() : nullptr;
}
void BattleManager::DropReward(int prop, int num, glm::vec2 screenPos, int max) {
  if (Mode()) Mode()->DropReward(prop, num, screenPos, max);
}
