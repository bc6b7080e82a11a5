#include "app/Script.h"
#include "app/ShowScene.h"
#include "battle/AutoPlayer.h"
#include "battle/board/Grid.h"
#include "battle/buildings/ActorHome.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleRoot.h"
#include "battle/enemies/ActorEnemyBase.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/run/BattleModule.h"
#include "config/ConstValue.h"
#include "config/Levels.h"
#include "config/Progress.h"
#include "config/Props.h"
#include "config/Skills.h"
#include "engine/Download.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "framework/CrossWindow.h"
#include "framework/SettingModule.h"
#include "framework/WindowBase.h"
#include "player/AutoLearn.h"
#include "player/BagModule.h"
#include "player/CollectModule.h"
#include "player/GuideModule.h"
#include "player/LevelModule.h"
#include "player/TimesModule.h"
#include "player/TowerModule.h"
#include "player/UnlockManager.h"
#include "services/actions/KorvoSDK.h"
#include "services/base/KVLog.h"
#include "services/native/StandIn.h"
#include "start/GameManager.h"

// What only this game knows: its words for scripts grow with it.

namespace {
constexpr std::string_view PREVIEW = "UILevelPreviewWindow";

// What `show` shows that is no window.
Ref<Object> shown;
}  // namespace

void ShowScene(const std::string& name) {
  if (Object* before = shown.Get()) before->Destroy();
  BattleManager::Out();
  UIManager::CloseAll();
  UIManager::Cross().Close();
  const Object* prototype = FindPrototype(name);
  if (prototype && prototype->Get<WindowBase>())
    UIManager::OpenWindowWithOrder(name, EWindowLayer::Normal);
  else
    shown = Instantiate(name, UIManager::Layer(EWindowLayer::Normal));
}

namespace {
using Failure = Script::Failure;

Task<> WaitForStart() {
  co_await Until([] { return GameManager::Instance().IsInit(); });
  for (int frame = 0; frame < 2; ++frame) co_await NextFrame();  // the first window opens
}

Task<> Language(Script& script) {
  const std::string name = script.Take();
  ELanguageType language = ELanguageType::None;
  if (!EnumFromName(name, language) || language == ELanguageType::None)
    throw Failure(fmt::format("there is no language '{}'", name));
  SettingModule::Instance().SetLanguage(language);
  co_await NextFrame();
}

// Scripts that begin somewhere in the middle need no lessons.
Task<> Prepare() {
  co_await WaitForStart();
  GuideModule::Instance().SetOpenGuide(false);
}

Task<> Lessons(Script&) {
  co_await WaitForStart();
  GuideModule::Instance().SetOpenGuide(true);
}

Task<> Show(Script& script) {
  const std::string name = script.Take();
  co_await Prepare();
  Random::Looks().SetState(1);  // the same sparks, whatever was shown before
  ShowScene(name);
  co_await NextFrame();
}

// ---- battles

BattleModeBase& Running() {
  BattleModeBase* mode = BattleManager::BattleMode();
  if (!mode) throw Failure("no battle runs");
  return *mode;
}

Task<> Battle(Script& script) { return BeginBattle(static_cast<int>(script.TakeNumber())); }

Task<> Dragon(Script& script) {
  const int level = static_cast<int>(script.TakeNumber());
  co_await Prepare();
  BattleManager::Out();
  UIManager::CloseAll();
  BattleManager::Start(EBattleType::Dragon, level);
  UIManager::Cross().Close();
  while (Running().State() != EBattleState::Wait) co_await NextFrame();
}
}  // namespace

Task<> BeginBattle(int level, std::function<void()> prepare) {
  co_await Prepare();
  BattleManager::Out();
  UIManager::CloseAll();
  if (prepare) {
    co_await NextFrame();
    prepare();
  }
  BattleManager::Start(EBattleType::Main, level);
  UIManager::Cross().Close();
  while (Running().State() != EBattleState::Building) {
    co_await NextFrame();
    if (UIManager::GetOpenedWindow(PREVIEW)) UIManager::CloseWindow(PREVIEW);  // kinds are drawn when it opens
  }
}

namespace {
Task<> Fight(Script&) {
  Running();
  BattleManager::Continue();
  co_await NextFrame();
}

Task<> Auto(Script& script) {
  Running();
  const int wave = script.Words() > 0 ? static_cast<int>(script.TakeNumber()) : 0;
  if (script.Words() == 0) return AutoPlay(wave);
  if (script.Take() != "by-eye") throw Failure("there is no such player");
  return AutoPlay(wave, BY_EYE);
}

Task<> Build(Script& script) {
  const int id = static_cast<int>(script.TakeNumber()), cell = static_cast<int>(script.TakeNumber());
  const int turn = script.Words() > 0 ? static_cast<int>(script.TakeNumber()) : 0;
  if (!IsOnGrid(cell)) throw Failure("there is no such cell");
  if (!Running().buildings.CreateBuilding({.id = id, .index = cell, .rotType = turn}))
    throw Failure("there is no such building");
  BattleManager::UpdateMap();
  co_await NextFrame();
}

// Everybody whom it binds gets it, as from a card.
Task<> Buff(Script& script) {
  const int id = static_cast<int>(script.TakeNumber());
  Running();
  if (!BuffConfig::Get(id)) throw Failure("there is no such buff");
  BattleManager::Buffs().AddBuff(id);
  co_await NextFrame();
}

Task<> Cast(Script& script) {
  const int id = static_cast<int>(script.TakeNumber());
  ActorHome* home = Running().buildings.Home();
  if (!home->GetSkill(id) && !home->AddSkill(id)) throw Failure("there is no such skill");
  BattleEvent::DispatchEvent<EBattleEvent::DoSkillActive>(id);
  co_await NextFrame();
}

Task<> Enemy(Script& script) {
  const int id = static_cast<int>(script.TakeNumber()), cell = static_cast<int>(script.TakeNumber());
  const double health = script.Words() > 0 ? script.TakeNumber() : 1;
  Running();
  if (!IsOnGrid(cell)) throw Failure("there is no such cell");
  CreateMonsterInfo info{.ID = id, .Line = 0};
  info.AddAttr.AddAttr(EAttr::HpBonus, static_cast<int>((health - 1) * 10000), EAttrFrom::Self);
  if (!BattleManager::CreateEnemy(id, GetGridPos(cell), info)) throw Failure("there is no such enemy");
  co_await NextFrame();
}

Task<> Offer(Script& script) {
  const int id = static_cast<int>(script.TakeNumber());
  if (!Running().buildings.CreateStandbyBuilding(id, -1)) throw Failure("there is no such building");
  BattleManager::UpdateMap();
  co_await NextFrame();
}

Task<> Hero(Script& script) {
  const int id = static_cast<int>(script.TakeNumber());
  co_await WaitForStart();
  if (!CollectModule::Instance().GetHeroData(id)) throw Failure("there is no such hero");
  CollectModule::Instance().UnlockHero(id);
}

Task<> Learn(Script&) {
  co_await WaitForStart();
  AutoLearn();
}

Task<> Pass(Script& script) {
  const int last = static_cast<int>(script.TakeNumber());
  co_await Prepare();
  if (!LevelConfig::Get(last)) throw Failure("there is no such level");
  for (int level = LevelModule::Instance().CurrLevel(); level <= last; ++level)
    if (const LevelCfg* row = LevelConfig::Get(level))  // those of other modes follow after a gap
      LevelModule::Instance().PassLevel(true, level, static_cast<int>(row->WaveID.size()), 3);
  for (const TowerData* tower : TowerModule::Instance().TowerList())
    if (tower->Unlock) BattleModule::Instance().TowerAppearWave.SetValue(tower->TowerId, 0);
  std::vector<int> opened;
  for (const UnLockCfg& row : UnLockConfig::GetList()) opened.push_back(row.ID);
  UnlockManager::Instance().OnShown(opened);
  UIManager::ClearWaitPop();
  co_await NextFrame();
}

Task<> Give(Script& script) {
  const int prop = static_cast<int>(script.TakeNumber()), number = static_cast<int>(script.TakeNumber());
  co_await WaitForStart();
  if (!PropConfig::Get(prop)) throw Failure("there is no such prop");
  BagModule::Instance().AddProp(prop, number);
  co_await NextFrame();
}

Task<> Panel(Script&) {
  co_await WaitForStart();
  Korvo::StandIn::Instance().isDebug = true;
  Korvo::KVLog::AskAgain();
  Korvo::KorvoSDK::KestroOpenGM();
}

// What he had of each prop at the last `note`.
std::map<int, double> noted;
Task<> Note(Script&) {
  co_await WaitForStart();
  for (const PropCfg& row : PropConfig::GetList()) noted[row.ID] = BagModule::Instance().GetPropNum(row.ID);
}
std::string Owned(int prop) {
  if (!PropConfig::Get(prop)) throw Failure("there is no such prop");
  return fmt::format("{:.0f}", BagModule::Instance().GetPropNum(prop));
}
std::string Gained(int prop) {
  if (!noted.contains(prop)) throw Failure("nothing was noted since the last start");
  return fmt::format("{:.0f}", BagModule::Instance().GetPropNum(prop) - noted[prop]);
}

Task<> Silence(Script&) {
  Korvo::StandIn::Instance().isStoreSilent = true;
  co_return;
}

Task<> Network(Script& script) {
  const std::string state = script.Take();
  if (state != "on" && state != "off") throw std::invalid_argument("the network is on or off");
  Download::IsCutOff = state == "off";
  co_return;
}

std::string FindCell(std::span<const double> numbers, glm::vec2& screen) {
  const int cell = static_cast<int>(numbers[0]);
  if (!IsOnGrid(cell)) return "there is no such cell";
  screen = BattleRoot::WorldPosToScreen(GetGridPos(cell));
  return {};
}

std::string FindSlot(std::span<const double> numbers, glm::vec2& screen) {
  for (const ActorBuilding* building : BattleManager::Actors().buildings.All())
    if (building->StandbyIndex() + 1 == static_cast<int>(numbers[0])) {
      if (building->object->scale.x == 0) return "it is still being dealt";
      screen = BattleRoot::WorldPosToScreen(building->WorldPos());
      return {};
    }
  return "nothing lies there";
}

// What lies on the tray and fits somewhere.
std::string FindOffer(std::span<const double>, glm::vec2& screen) {
  for (const ActorBuilding* building : BattleManager::Actors().buildings.All())
    if (building->CanBePlaced() && building->object->scale.x > 0) {
      screen = BattleRoot::WorldPosToScreen(building->WorldPos());
      return {};
    }
  return "nothing can be placed";
}

// Two towers that would merge, if there are any: one on the tray goes first. Both wear a green arrow.
std::pair<const ActorBuilding*, const ActorBuilding*> FindTwins() {
  const ActorBuilding* first = nullptr;
  for (const ActorBuilding* building : BattleManager::Actors().buildings.All())
    if (!BattleManager::Buildings().GetMergeTower(building->InsID()).empty() &&
        (!first || (building->InStandby() && !first->InStandby())))
      first = building;
  return {first, first ? BattleManager::Actors().buildings.Find(
                             BattleManager::Buildings().GetMergeTower(first->InsID()).front())
                       : nullptr};
}

std::string FindTwin(std::span<const double> numbers, glm::vec2& screen) {
  const auto twins = FindTwins();
  if (!twins.first) return "no two towers are equal";
  const ActorBuilding& twin = numbers[0] == 1 ? *twins.first : *twins.second;
  // What is dragged floats above the finger.
  const glm::vec2 lift = numbers[0] == 2 && twin.InBattle() ? ConstValue::BuildingDragOffset : glm::vec2{0, 0};
  screen = BattleRoot::WorldPosToScreen(twin.WorldPos() - lift);
  return {};
}

// Where the hand of the tutorial points.
std::string FindHand(std::span<const double>, glm::vec2& screen) {
  const Object* hand = Scene::Find("GuideWindow/hand");
  if (!hand || !hand->IsActive()) return "the tutorial asks for nothing";
  screen = UIManager::UICamera().ToScreen(hand->WorldPosition());
  return {};
}

constexpr ScriptCommand COMMANDS[] = {
    {"autoplay", "autoplay [UNTIL_WAVE [by-eye]]", Auto},
    {"battle", "battle LEVEL", Battle},
    {"buff", "buff BUFF", Buff},
    {"build", "build BUILDING CELL [TURNS]", Build},
    {"cast", "cast SKILL", Cast},
    {"enemy", "enemy MONSTER CELL [HEALTH]", Enemy},
    {"dragon", "dragon LEVEL", Dragon},
    {"fight", "fight", Fight},
    {"give", "give PROP NUMBER", Give},
    {"hero", "hero HERO", Hero},
    {"language", "language German", Language},
    {"learn", "learn", Learn},
    {"lessons", "lessons", Lessons},
    {"network", "network off|on", Network},
    {"note", "note", Note},
    {"offer", "offer BUILDING", Offer},
    {"panel", "panel", Panel},
    {"pass", "pass LEVEL", Pass},
    {"show", "show TEMPLATE", Show},
    {"silent", "silent", Silence},
};

constexpr ScriptValue VALUES[] = {
    {"coins",
     [] { return BattleManager::BattleMode() ? fmt::format("{}", BattleModule::Instance().Data()->Coin) : "none"; }},
    {"enemies", [] { return fmt::format("{}", BattleManager::Actors().enemies.All().size()); }},
    {"gained", nullptr, Gained},
    {"home",
     [] {
       const ActorBase* home = BattleManager::Home();
       return fmt::format("{:.0f}", home ? home->Hp() : 0);
     }},
    {"language", [] { return std::string(EnumName(SettingModule::Instance().Language())); }},
    {"level", [] { return fmt::format("{}", LevelModule::Instance().CurrLevel()); }},
    {"offers",
     [] {
       const auto all = BattleManager::Actors().buildings.All();
       return fmt::format("{}", std::count_if(all.begin(), all.end(),
                                              [](const ActorBuilding* building) { return building->CanBePlaced(); }));
     }},
    {"owned", nullptr, Owned},
    {"refreshes",  // that the player can pay for
     [] {
       const BattleData* run = BattleModule::Instance().Data();
       const int paid = run ? run->Coin / ConstValue::BattleRefreshCost : 0;
       return fmt::format("{}", std::min(paid, TimesModule::GetTimes(ConstValue::BattleRefreshTimes)));
     }},
    {"state", [] { return std::string(EnumName(BattleManager::State())); }},
    {"twins", [] { return std::string(FindTwins().first ? "2" : "0"); }},
    {"wave",
     [] {
       const BattleModeBase* mode = BattleManager::BattleMode();
       return mode ? fmt::format("{}", mode->Wave()) : "none";
     }},
};

constexpr ScriptPlace PLACES[] = {{"cell", 1, FindCell},
                                  {"hand", 0, FindHand},
                                  {"offer", 0, FindOffer},
                                  {"slot", 1, FindSlot},
                                  {"twin", 1, FindTwin}};
}  // namespace

ScriptTopic GameTopic() { return {.commands = COMMANDS, .values = VALUES, .places = PLACES}; }
