#include "battle/buildings/ActorRoad.h"
#include "battle/buildings/BattleBuildings.h"
#include "battle/buildings/BattleStandby.h"
#include "battle/buildings/BattleView.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/field/BattleActors.h"
#include "battle/run/BattleData.h"
#include "battle/towers/ActorTowerSummoner.h"
#include "engine/Button.h"
#include "engine/Pointer.h"
#include "engine/Screen.h"
#include "engine/Tween.h"
#include "framework/EffectManager.h"
#include "framework/GameEvents.h"
#include "framework/UIExtension.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/TimesModule.h"

class TowerInfoPopup;

// Lies over the board while a building is selected and hands on the drags that begin on it.
class BuildingOperateMask final : public Component {
 public:
  Signal<glm::vec2> clicked;  // where, on the screen
  Signal<> dragged, dropped;

  void Show(ActorBuilding* building) { _building = building; }
  void OnPointerClick(const PointerEvent& event) override {
    if (!event.dragged) clicked(event.screen);
  }
  void OnBeginDrag(const PointerEvent& event) override {
    const auto hits = Pointer::AllUnder(event.start);
    const auto hit = std::find_if(hits.begin(), hits.end(),
                                  [this](const Object* one) { return _building && one->IsBelow(_building->object); });
    if (hit == hits.end()) return;
    _inHand = *hit;
    Pointer::Send(*hit, PointerCall::BeginDrag, event);
    dragged();
  }
  void OnEndDrag(const PointerEvent& event) override {
    if (Object* object = std::exchange(_inHand, {}).Get())
      Pointer::Send(object, PointerCall::EndDrag, event);
    else
      return;
    dropped();
  }

 private:
  Ref<ActorBuilding> _building;
  Ref<Object> _inHand;  // the building, or its flag
};
EXPORT_CLASS(BuildingOperateMask)

// The buttons around a building that the player selected. Argument: its instance id.
class UIBuildingOperatePop final : public WindowBase {
 public:
  void OnInit() override {
    WindowBase::OnInit();
    operateMask->clicked.Add(life, [this](glm::vec2 at) { OnClickMask(at); });
    operateMask->dragged.Add(life, [this] { root->SetActive(false); });
    operateMask->dropped.Add(life, [this] { OnDropped(); });
  }

  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::BattleState>([this] { OnState(); });
    _building = BattleManager::Actors().buildings.Find(Arg<int>(0));
    // Two thumbs may select two buildings, and only one gets the buttons.
    for (ActorBuilding* other : BattleManager::Actors().buildings.All())
      if (other != _building.Get() && other->SelectState() == EBuildingSelectState::Select)
        other->Select(EBuildingSelectState::None);
    operateMask->Show(_building.Get());
    const auto* road = dynamic_cast<ActorRoad*>(_building.Get());
    btnSave->object->SetActive(road);
    btnInfo->object->SetActive(_building && !road);
    btnRot->object->SetActive(road);
    btnRot->object->grey = road && road->MoreValidResult() ? 0 : 1;
    btnCancel->object->SetActive(BattleStandby::Instance().IsShown());
    if (road) BattleView::Instance().OnOperateRoad(*road);
    if (dynamic_cast<ActorTowerSummoner*>(_building.Get()) && TimesModule::UseTimes(TimesModule::HINT_FLAG))
      Util::FloatTips("battle_move_flag");
    ShowRing();
  }

  void OnLateFrame() override {
    if (State() != EWindowState::Show) return;
    if (!_building && Arg<int>(0)) Leave();  // somebody toppled it, or other offers lie there now
    if (!_building) return;
    if (IsRoad())  // one looks at all that lies around it
      root->position = {0, Screen::Unsafe().bottom + OVER_TRAY - Screen::Size().y / 2};
    else
      root->SetWorldPosition(BattleRoot::ToInterface(_building->Trial().Centre()));
  }

  void OnClickSave() {
    if (_building) _building->Save();
    Leave();
  }
  void OnClickInfo() {
    UIManager::OpenPop<TowerInfoPopup>(Arg<int>(0), false, false);
    OnClickSave();
  }
  void OnClickRot() {
    auto* road = dynamic_cast<ActorRoad*>(_building.Get());
    if (!road || !road->MoreValidResult()) return Util::FloatTips("cant_rot_tips");
    road->Rot();
    BattleView::Instance().OnOperateRoad(*road);
  }
  void OnClickCancel() {
    if (_building) _building->BackToStandby();
    Leave();
  }

  FIELDS_OF(WindowBase, operateMask, root, btnSave, btnInfo, btnRot, btnCancel)
  ACTIONS(&UIBuildingOperatePop::OnClickSave, &UIBuildingOperatePop::OnClickInfo, &UIBuildingOperatePop::OnClickRot,
          &UIBuildingOperatePop::OnClickCancel)

 private:
  static constexpr float RADIUS = 100, GLIDE = .2f;
  static constexpr float OVER_TRAY = 386;

  // A tower fights on only once it is put down.
  void OnState() {
    if (_building && _building->SelectState() == EBuildingSelectState::Select)
      _building->Select(EBuildingSelectState::None);
    OnClickClose();
  }

  bool IsRoad() const { return _building && _building->BuildingType() == EBuildingType::Road; }

  void Leave() {
    BattleView::Instance().SetCameraPos(BattleManager::State());
    OnClickClose();
  }

  // A road piece waits until the player says yes or no; what stands already is left as it is.
  void OnClickMask(glm::vec2 at) {
    const glm::vec2 pos = BattleRoot::ScreenToWorldPos(at);
    const int cell = GetGridIndexByPos(pos);
    if (auto* tower = dynamic_cast<ActorTowerSummoner*>(_building.Get()); tower && tower->CheckFlagValid(cell)) {
      Log::Info("OnPointerClick, World Pos: {0} index: {1}", fmt::format("({:.2f}, {:.2f})", pos.x, pos.y), cell);
      tower->SetFlag(cell);
      return BattleManager::UpdateMap();  // the run keeps where it stands
    }
    if (!dynamic_cast<ActorRoad*>(_building.Get())) return OnClickSave();
    for (Object* answer : {btnSave->object, btnCancel->object}) {
      UIExtension::Swell(answer, {.25f, .25f}, .5f, 2);
    }
    if (TimesModule::UseTimes(TimesModule::HINT_CONFIRM))
      EffectManager::PlayEffect("eff_click", btnSave->object, {0, 0},
                                {.duration = 1.7f, .unscaleTime = true, .isRepeat = true});
  }

  void OnDropped() {
    if (!_building || _building->SelectState() == EBuildingSelectState::None) return Leave();
    ShowRing();
  }

  // The buttons come out of the building and spread to where the screen has room: all around it, or away from an edge.
  // Those of a road lie in a row above the tray.
  void ShowRing() {
    root->SetActive(true);
    if (!_building) return;
    const glm::vec2 at = BattleRoot::WorldPosToScreen(_building->Trial().Centre()) / Screen::Size();
    struct Arc {
      float start, sweep;
    };
    const Arc ARCS[3][3] = {// left, centre, right; from top to bottom
                            {{0, -90}, {180, 180}, {180, 90}},
                            {{90, -180}, {90, -360}, {90, 180}},
                            {{90, -90}, {180, -180}, {90, 90}}};
    const Arc& arc = ARCS[at.y > .8f ? 0 : at.y < .3f ? 2 : 1][at.x < .2f ? 0 : at.x > .8f ? 2 : 1];
    std::vector<Object*> buttons;
    for (Object* button : {btnSave->object, btnInfo->object, btnRot->object, btnCancel->object})
      if (button->IsActiveSelf()) buttons.push_back(button);
    const float count = static_cast<float>(buttons.size());
    const float step = arc.sweep / (arc.sweep > -360 ? std::max(count - 1, 1.f) : count);
    for (std::size_t i = 0; i < buttons.size(); ++i) {
      const auto at = static_cast<float>(i);
      const glm::vec2 way = IsRoad() ? glm::vec2{at - (count - 1) / 2, 0} : Direction(arc.start + step * at);
      Tween::Stop(buttons[i], true);
      Tween::Move(buttons[i], RADIUS * way).From({0, 0}).For(GLIDE).Ease(EEase::OutBack).Unscaled();
    }
    Tween::Fade(root, 1).From(0).For(GLIDE).Unscaled();
  }

  Ref<ActorBuilding> _building;
  Bound<BuildingOperateMask> operateMask;
  Bound<Object> root;
  Bound<Button> btnSave, btnInfo, btnRot, btnCancel;
};
EXPORT_CLASS(UIBuildingOperatePop)
