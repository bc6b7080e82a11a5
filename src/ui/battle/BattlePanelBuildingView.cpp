#include "ui/battle/BattlePanelBuildingView.h"

#include "battle/buildings/ActorBuilding.h"
#include "battle/buildings/BattleBuildings.h"
#include "battle/buildings/BattleShop.h"
#include "battle/buildings/BattleView.h"
#include "battle/core/BattleEvents.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/field/BattleActors.h"
#include "battle/run/BattleModule.h"
#include "config/ConstValue.h"
#include "config/Levels.h"
#include "engine/Screen.h"
#include "framework/EffectManager.h"
#include "framework/GameEvents.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "player/PurchaseModule.h"
#include "player/TimesModule.h"
#include "ui/Texts.h"

class UIBuyCoinPop;

namespace {
// A road grows at its open end.
bool CanAnyRoadGrow() {
  const BattleMap& map = BattleManager::Map();
  return std::any_of(map.RoadPath().begin(), map.RoadPath().end(), [&](const CellList& road) {
    return !road.Empty() && std::any_of(NEARBY_OFFSET.begin(), NEARBY_OFFSET.end(), [&](int offset) {
      const int cell = GetNearbyIndex(road.Front(), offset);
      return cell >= 0 && map.GetGridState(cell) == 0;
    });
  });
}

// On the side of the hole where it hides no tower.
glm::vec2 SignPos(glm::vec2 hole) {
  constexpr glm::vec2 SIDES[] = {{.42f, .3f}, {-.42f, .3f}, {0, .5f}, {0, -.5f}};
  constexpr glm::vec2 CELLS[] = {{1, 0}, {-1, 0}, {0, 1}, {0, -1}};
  for (std::size_t i = 0; i < std::size(SIDES); ++i)
    if (!BattleManager::Buildings().GetTower(GetGridIndexByPos(hole + CELLS[i] * GRID_SIZE))) return hole + SIDES[i];
  return hole;
}

void Point(glm::vec2 at) {
  EffectManager::PlayEffect("eff_click", EWindowLayer::Popup, at,
                            {.duration = 1.7f, .unscaleTime = true, .isRepeat = true});
}
}  // namespace

void BattlePanelBuildingView::OnCreated() {
  for (std::size_t i = 0; i < monsterPreviewButtons.size(); ++i)
    monsterPreviewButtons[i]->clicked.Add(life, [this, i] { monsterPreviewPopup->Show(_comers[i]); });
}

void BattlePanelBuildingView::OnEnabled() {
  BattleEvent::AddEvent<EBattleEvent::PlaceBuilding>(active, [](ActorBuilding& building) {
    if (building.BuildingType() != EBuildingType::Road) BattleView::Instance().SetCameraPos(BattleManager::State());
  });
  GlobalEvent::AddEvent<EGameEvent::NoAdChange>(active, [this] { RefreshLineTimes(); });
}

void BattlePanelBuildingView::Show() {
  const BattleData* run = BattleModule::Instance().Data();
  if (!run) return;
  const bool isMain = run->Type == EBattleType::Main;
  const LevelCfg* level = isMain ? LevelConfig::Get(run->Level) : nullptr;
  const WaveCfg* wave = level ? GetWaveCfg(*run) : nullptr;
  const bool offers = !wave || wave->RandBuilding > 0;
  btnStart->object->SetActive(isMain);
  btnRefresh->object->SetActive(isMain && offers);
  renew->SetActive(!isMain);
  goRefreshLight->SetActive(false);
  towerStars->SetActive(isMain);
  autoMerge->position = isMain ? glm::vec2{-62, 384} : glm::vec2{-79, 90};
  btnGetLine->object->SetActive(isMain && offers && (!level || level->ShowGetLine));
  monsterPreviewPopup->Hide();
  RefreshCost();
  RefreshLineTimes();
  OnGridStateChange();
  FindComers(wave);
  object->SetActive(true);
}

void BattlePanelBuildingView::RefreshCost() {
  const BattleData* run = BattleModule::Instance().Data();
  if (!run) return;
  const bool isEnough = run->Coin >= ConstValue::BattleRefreshCost;
  if (run->Type == EBattleType::Dragon) {
    textRenewCost->SetText(
        Enough(isEnough, fmt::format("{}<color=white>/{}</color>", run->Coin, ConstValue::BattleRefreshCost)));
    btnRenew->object->Get<Image>()->SetSprite(isEnough ? "common/button_green" : "common/button_grey");
    goRenewLight->SetActive(isEnough);
    return;
  }
  const int left = TimesModule::GetTimes(ConstValue::BattleRefreshTimes);
  textRefreshCost->SetText(Enough(isEnough, fmt::format("x{}", ConstValue::BattleRefreshCost)));
  textRefreshTimes->SetText(TimesLeft(ConstValue::BattleRefreshTimes));
  btnRefresh->object->Get<Image>()->SetSprite(!isEnough && left < 1 ? "common/button_grey" : "common/button_green");
  goRefreshLight->SetActive(btnRefresh->object->IsActiveSelf() && isEnough && left > 0);
}

bool BattlePanelBuildingView::CanRefresh() const {
  return btnRefresh->object->IsActive() && TimesModule::GetTimes(ConstValue::BattleRefreshTimes) > 0;
}

void BattlePanelBuildingView::RefreshLineTimes() {
  goLineAd->SetActive(!PurchaseModule::Instance().InNoAD());
  textGetLineTimes->SetText(TimesLeft(EAd::Road));
}

void BattlePanelBuildingView::OnGridStateChange() {
  _isRoadEnd = !CanAnyRoadGrow();
  _holes.clear();
  for (const BattleMap::Hole& hole : BattleManager::Map().GetHolePosAndRot()) _holes.push_back(hole.pos);
  const bool isOpen = !_isRoadEnd && TimesModule::GetTimesByAd(EAd::Road) > 0;
  btnGetLine->object->Get<Image>()->SetSprite(isOpen ? "common/button_blue" : "common/button_grey");
}

// ---- who comes next

// The signs stay at their holes when the view moves, above the buttons in the corners, and make room for a road that is
// being laid.
void BattlePanelBuildingView::OnLateFrame() {
  constexpr float SIGN = 58, REACH = .74f;  // a thumb may miss it, but the middles of towers beside it stay free
  const float size = REACH * Screen::Size().y / (2 * BattleRoot::Instance().sceneCamera->halfHeight);
  const BattleData* run = BattleModule::Instance().Data();
  const auto all = BattleManager::Actors().buildings.All();
  const bool isShown =
      run && run->Type == EBattleType::Main && std::none_of(all.begin(), all.end(), [](const ActorBuilding* building) {
        return building->IsHeld() && building->BuildingType() == EBuildingType::Road;
      });
  for (std::size_t i = 0; i < monsterPreviewButtons.size(); ++i) {
    Object* button = monsterPreviewButtons[i]->object;
    button->SetActive(isShown && i < _holes.size() && !_comers[i].empty());
    button->size = glm::vec2(std::max(SIGN, size));
    if (!button->IsActiveSelf()) continue;
    button->SetWorldPosition(BattleRoot::ToInterface(SignPos(_holes[i])));
    const float edge = (Screen::Size().x - SIGN) / 2;
    button->position.x = std::clamp(button->position.x, -edge, edge);
    for (const Object* corner : {autoMerge.target, towerStars.target}) {
      const glm::vec2 room = (corner->size + glm::vec2(SIGN)) / 2.f;
      const glm::vec2 at = button->WorldPosition(), other = corner->WorldPosition();
      if (corner->IsActive() && std::abs(at.x - other.x) < room.x && std::abs(at.y - other.y) < room.y)
        button->SetWorldPosition({at.x, other.y + room.y});
    }
  }
}

void BattlePanelBuildingView::FindComers(const WaveCfg* wave) {
  _comers = {};
  if (!wave) return;
  const auto add = [&](std::size_t road, const auto& group) {
    for (const IntPair& entry : group.Pairs())
      if (const MonsterCfg* row = MonsterConfig::Get(entry.first)) _comers[road][row->MonsterInfoId] += entry.second;
  };
  add(0, wave->Group_1);
  add(_holes.size() > 1 ? 1 : 0, wave->Group_2);  // a single road has both
}

// Whatever lies on the tray goes when new offers come and when the wave begins. One may have put a tower there without
// meaning to: by the red button beside it, or by letting go of it where it cannot stand.
bool BattlePanelBuildingView::AskForTower() {
  const ActorBuilding* last = nullptr;
  for (ActorBuilding* building : BattleManager::Actors().buildings.All())
    if (building->BuildingType() == EBuildingType::Tower && building->InStandby() &&
        std::exchange(building->WasOnBoard, false))
      last = building;
  if (!last) return false;
  Util::FloatTips("tower_left_tips");
  Point(BattleRoot::ToInterface(last->WorldPos()));
  return true;
}

bool BattlePanelBuildingView::Hint() {
  if (TimesModule::GetTimes(TimesModule::HINT_PLACE) >= 1)
    for (const ActorBuilding* building : BattleManager::Actors().buildings.All())
      if (building->CanBePlaced()) {
        TimesModule::UseTimes(TimesModule::HINT_PLACE);
        Util::FloatTips("has_valid_building_tips");
        Point(BattleRoot::ToInterface(building->WorldPos()));
        return true;
      }
  const BattleData* run = BattleModule::Instance().Data();
  if (!CanRefresh() || !run || run->Coin < ConstValue::BattleRefreshCost ||
      !TimesModule::UseTimes(TimesModule::HINT_OFFERS))
    return false;
  Util::FloatTips("battle_refresh_tips");
  Point(btnRefresh->object->WorldPosition());
  return true;
}

void BattlePanelBuildingView::OnClickStart() {
  if (!Hint() && !AskForTower()) BattleManager::Continue();  // whoever is asked goes on with the next tap
}

void BattlePanelBuildingView::OnClickRefresh() {
  const BattleData* run = BattleModule::Instance().Data();
  if (!run) return;
  if (run->Type == EBattleType::Main && TimesModule::GetTimes(ConstValue::BattleRefreshTimes) < 1)
    return Util::FloatTips("no_times_tips");
  if (run->Coin < ConstValue::BattleRefreshCost) return UIManager::OpenPop<UIBuyCoinPop>();
  if (AskForTower()) return;
  if (!BattleModule::Instance().RefreshRandBuilding(true, false)) return;
  if (run->Type == EBattleType::Main) TimesModule::UseTimes(ConstValue::BattleRefreshTimes);
  RefreshCost();
  RefreshLineTimes();
}

void BattlePanelBuildingView::OnClickGetLine() {
  if (_isRoadEnd) return Util::FloatTips("no_conditional_road");
  Start(active, BuyLine());
}
Task<> BattlePanelBuildingView::BuyLine() {
  if (co_await BattleShop::Road()) RefreshLineTimes();
}
EXPORT_CLASS(BattlePanelBuildingView)
