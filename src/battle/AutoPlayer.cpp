#include "battle/AutoPlayer.h"

#include <glm/geometric.hpp>
#include <stdexcept>

#include "battle/AutoPlaces.h"
#include "battle/board/RoadPlacement.h"
#include "battle/buffs_skills/SkillActive.h"
#include "battle/buildings/ActorBuilding.h"
#include "battle/core/BattleEvents.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/heroes/ActorHeroBase.h"
#include "battle/run/BattleModule.h"
#include "battle/run/BuffOffers.h"
#include "battle/towers/ActorTower.h"
#include "config/ConstValue.h"
#include "config/Levels.h"
#include "config/Skills.h"
#include "config/Towers.h"
#include "engine/Random.h"
#include "framework/GameEvents.h"
#include "framework/UIManager.h"
#include "player/GuideModule.h"
#include "player/TimesModule.h"
#include "player/TowerModule.h"
#include "player/UnlockManager.h"

class UIChooseBuffPop;

namespace {
constexpr double PATIENCE = 3600;  // game seconds for a battle
constexpr std::string_view PREVIEW = "UILevelPreviewWindow";

std::vector<ActorBuilding*> Towers() {
  std::vector<ActorBuilding*> found;
  for (ActorBuilding* building : BattleManager::Actors().buildings.All())
    if (building->BuildingType() == EBuildingType::Tower && !building->IsLock()) found.push_back(building);
  return found;
}

// The first two that are equal, the one on the board second: it keeps its place.
bool Merge() {
  for (const ActorBuilding* tower : Towers())
    for (int partner : BattleManager::Buildings().GetMergeTower(tower->InsID())) {
      const ActorBuilding* other = BattleManager::Actors().buildings.Find(partner);
      if (!other || other->IsLock() || (!other->InBattle() && tower->InBattle())) continue;
      return BattleManager::Buildings().MergeTower(tower->InsID(), partner);
    }
  return false;
}

void Lengthen(ActorBuilding& road) {
  std::vector<RoadPlacement> places = GetDefaultIndexList(BattleManager::Map(), road.Cfg().Shape);
  if (places.empty()) return;
  SortPlacements(BattleManager::Map(), road.Cfg().Shape, road.WorldPos(), places);
  road.SetDefaultGridIndex(places.front().offset, places.front().rotType, EBuildingMove::None);
}

void Build(ActorBuilding& tower, const AutoStyle& style) {
  const bool isTrap = tower.Cfg().BindID == TRAP;
  const int cell = style.taps ? BattleManager::Map().GetDefaultIndex(tower.Cfg().Shape, isTrap)
                              : AutoPlaces(style.byEye).Find(static_cast<const ActorTower&>(tower));
  if (cell >= 0) tower.SetDefaultGridIndex(cell, 0, EBuildingMove::None);
}

// What lies on the tray, from left to right.
void Place(const AutoStyle& style, std::initializer_list<EBuildingType> types) {
  for (ActorBuilding* building : BattleManager::Actors().buildings.All()) {
    if (!building->InStandby() || building->IsLock() || !std::ranges::count(types, building->BuildingType())) continue;
    building->BuildingType() == EBuildingType::Road ? Lengthen(*building) : Build(*building, style);
    BattleManager::UpdateMap();
  }
}

// Whoever looks ahead lays the roads first.
void Place(const AutoStyle& style) {
  if (!style.byEye) Place(style, {EBuildingType::Road});
  while (style.merges && Merge()) {
  }
  Place(style, {EBuildingType::Road, EBuildingType::Tower});
  if (!style.taps && !style.byEye) AutoPlaces().PlantFlags();
}

bool Overlooks(const AutoStyle& style) {
  constexpr float OFTEN = .5;
  return style.byEye && Random::Looks().Float(0, 1) < OFTEN;
}

void Build(const AutoStyle& style) {
  Place(style);
  const WaveCfg* wave = GetWaveCfg(*BattleModule::Instance().Data());
  while (style.rerolls && wave && wave->RandBuilding > 0 && TimesModule::GetTimes(ConstValue::BattleRefreshTimes) > 0 &&
         BattleModule::Instance().Data()->Coin >= ConstValue::BattleRefreshCost && !Overlooks(style) &&
         BattleModule::Instance().RefreshRandBuilding(true, false)) {
    TimesModule::UseTimes(ConstValue::BattleRefreshTimes);
    Place(style);
  }
}

// While a dragon comes: as quick as a finger, one deal at a time.
void BuildMeanwhile(const AutoStyle& style, double& next) {
  constexpr double HANDS = 1.5;  // seconds to put three towers in their places
  if (GameTime::Now() < next) return;
  next = GameTime::Now() + HANDS;
  Place(style);
  if (style.rerolls && BattleModule::Instance().Data()->Coin >= ConstValue::BattleRefreshCost)
    BattleModule::Instance().RefreshRandBuilding(true, false);
}

bool Likes(const AutoStyle& style, int kind) {
  return std::find(style.kinds.begin(), style.kinds.end(), kind) != style.kinds.end();
}

// Before the first wave. He keeps what he likes and draws the others until he has it: who minds what he gets leaves the
// level and comes back.
void ChooseKinds(const AutoStyle& style) {
  constexpr int DRAWS = 30;
  BattleModule& run = BattleModule::Instance();
  if (style.kinds.empty() || !UnlockManager::GetIsUnlockById(UnlockManager::TOWER_LOCK)) return;
  const auto open = std::count_if(style.kinds.begin(), style.kinds.end(),
                                  [](int kind) { return TowerModule::Instance().IsTowerUnlock(kind); });
  for (int draw = 0; draw < DRAWS; ++draw) {
    const std::vector<int>& kinds = run.Data()->ListTower;
    for (int i = 0; i < static_cast<int>(kinds.size()); ++i)
      if (!run.GetLockState(i) && Likes(style, kinds[static_cast<std::size_t>(i)])) run.LockTower(i, true);
    if (std::ssize(run.Data()->ListTowerLock) >= std::min<std::ptrdiff_t>(open, run.LockTowerMaxNum())) return;
    run.RefreshTower();
  }
}

// What a card is worth: of a kind, as much as that kind has done so far. He watches no ads, so a Ticket spares him
// none.
double Worth(int id, const AutoStyle& style) {
  const BuffCfg* card = BuffConfig::Get(id);
  const BattleData& run = *BattleModule::Instance().Data();
  if (!card || BringsTicket(*card)) return 0;
  if (card->BindType == EBindType::Home || card->BindType == EBindType::MyAll)
    return style.isHost || BattleManager::Home()->HpPercent() < .6f ? 1 : .05;
  if (card->BindType == EBindType::Hero) return style.isHost ? 1 : .2;
  if (card->BindID <= 0) return .35;
  double all = 1, own = 0, most = 0;
  for (const auto& [kind, damage] : run.DicDamage) {
    all += damage;
    most = std::max(most, damage);
    if (kind == card->BindID) own = damage;
  }
  if (style.isOneStar && own == most) return 2;
  // What helps without striking has to come early to pay.
  constexpr int EARLY = 4;
  const bool pays = own > 0 || run.Wave <= EARLY;
  return own / all + (Likes(style, card->BindID) && pays ? .5 : 0);
}

// Those for what stands on the board or for everybody; if there are none, all.
std::vector<int> Useful(const std::vector<int>& cards) {
  std::vector<int> useful;
  std::ranges::copy_if(cards, std::back_inserter(useful), [towers = Towers()](int id) {
    const BuffCfg* card = BuffConfig::Get(id);
    return card && !BringsTicket(*card) &&
           (card->BindType != EBindType::Tower || card->BindID <= 0 ||
            std::ranges::any_of(towers, [&](const ActorBuilding* tower) {
              return tower->InBattle() && tower->Cfg().BindID == card->BindID;
            }));
  });
  return useful.empty() ? cards : useful;
}

int AnyOf(const std::vector<int>& cards) { return cards[Random::Looks().Next() % cards.size()]; }

void Choose(const AutoStyle& style) {
  const std::vector<int>& cards = BattleModule::Instance().Data()->ListRandBuff;
  std::vector<int> chosen;
  if (!cards.empty()) switch (style.cards) {
      case AutoStyle::None: break;
      case AutoStyle::Middle: chosen.push_back(cards[cards.size() / 2]); break;
      case AutoStyle::Any: chosen.push_back(AnyOf(cards)); break;
      case AutoStyle::Taste: chosen.push_back(AnyOf(Useful(cards))); break;
      case AutoStyle::Best:
        chosen.push_back(*std::max_element(cards.begin(), cards.end(),
                                           [&](int a, int b) { return Worth(a, style) < Worth(b, style); }));
    }
  GlobalEvent::DispatchEvent<EGameEvent::BattleChooseBuff>(chosen);
  UIManager::CloseWindow<UIChooseBuffPop>();
}

// When he thinks of his skills and heroes next: at once, or late, or when the wave is over.
double NextThought(const AutoStyle& style) {
  constexpr float LATEST = 45;
  return GameTime::Now() + (style.byEye ? Random::Looks().Float(1, LATEST) : 0);
}

// It pays when some are there, and Sanctuary when they are at the gate.
void Cast(const AutoStyle& style, double& nextThought) {
  constexpr std::size_t CROWD = 3;
  constexpr int SANCTUARY = 13104;
  const ActorBase* home = BattleManager::Home();
  if (!home || GameTime::Now() < nextThought || BattleManager::Actors().enemies.All().size() < CROWD) return;
  nextThought = NextThought(style);
  const bool isAttacked = home->HpPercent() < .8f;
  for (const SkillBase* skill : home->ActorBase::GetAllSkills())  // the Keeper's, not those of the cannons
    if (dynamic_cast<const SkillActive*>(skill) && skill->CdTime() <= 0 && (isAttacked || skill->ID() != SANCTUARY))
      BattleEvent::DispatchEvent<EBattleEvent::DoSkillActive>(skill->ID());
}

// The joystick takes all heroes to one place. True once they are there; then they look after themselves.
bool Lead(glm::vec2 post) {
  constexpr float NEAR = .3f;
  const auto heroes = BattleManager::Actors().heroes.All();
  const glm::vec2 way = heroes.empty() ? glm::vec2{0, 0} : post - heroes.front()->WorldPos();
  const bool isThere = glm::length(way) < NEAR;
  for (ActorHeroBase* hero : heroes) hero->SetManualMoveDir(isThere ? glm::vec2{0, 0} : glm::normalize(way));
  return isThere;
}

// Everybody grows once, whenever he comes.
void Strengthen(float power, std::vector<int>& known) {
  if (power == 1) return;
  for (ActorBuilding* building : BattleManager::Actors().buildings.All()) {
    const bool isHome = building->BuildingType() == EBuildingType::Home;
    if (!isHome && building->BuildingType() != EBuildingType::Tower) continue;
    if (std::find(known.begin(), known.end(), building->InsID()) != known.end()) continue;
    known.push_back(building->InsID());
    building->AddAttr(EAttr::Atk,
                      static_cast<int>(static_cast<float>(building->GetAttrInt(EAttr::Atk, false)) * (power - 1)),
                      EAttrFrom::Buff);
    if (isHome) building->SetHp(building->Hp() * power, building->GetHpMax() * power);
  }
}
}  // namespace

Task<> AutoPlay(int untilWave, AutoStyle style) {
  GuideModule::Instance().SetOpenGuide(false);  // he knows it all
  const double end = GameTime::Now() + PATIENCE;
  std::vector<int> known;
  double nextDeal = 0, nextThought = 0;
  std::optional<glm::vec2> post;  // where the heroes are to go
  bool areHeroesLed = false;      // in this wave
  while (const BattleModeBase* mode = BattleManager::BattleMode()) {
    Strengthen(style.power, known);
    const bool isFight = mode->State() == EBattleState::Wait || mode->State() == EBattleState::Battle;
    if (isFight && mode->BattleType() == EBattleType::Dragon) BuildMeanwhile(style, nextDeal);
    switch (mode->State()) {
      case EBattleState::Start:
        if (!UIManager::GetOpenedWindow(PREVIEW)) break;  // kinds are drawn when it opens
        ChooseKinds(style);
        UIManager::CloseWindow(PREVIEW);
        break;
      case EBattleState::Building:
        if (untilWave > 0 && mode->Wave() >= untilWave) co_return;
        Build(style);
        Strengthen(style.power, known);
        areHeroesLed = false;
        nextThought = NextThought(style);
        BattleManager::Continue();
        break;
      case EBattleState::Battle:
        if (GameTime::Now() >= nextThought && !std::exchange(areHeroesLed, true)) post = AutoPlaces().Post();
        if (post && Lead(*post)) post.reset();
        if (style.casts && !BattleManager::AgainstDragon()) Cast(style, nextThought);
        break;
      case EBattleState::RandBuff: Choose(style); break;
      case EBattleState::HomeDead: BattleManager::Settle(false); break;
      case EBattleState::Settle: co_return;
      default: break;
    }
    if (GameTime::Now() > end) throw std::runtime_error("the battle does not end");
    co_await NextFrame();
  }
}
