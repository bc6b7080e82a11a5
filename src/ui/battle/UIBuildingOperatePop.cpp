#include "battle/controller/BattleData.h"
#include "battle/core/ActorRoad.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "engine/Button.h"
#include "engine/Pointer.h"
#include "engine/Screen.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "framework/EffectManager.h"
#include "framework/GameEvents.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/TimesModule.h"

class TowerInfoPopup;

// Lies over the board while a building is selected and hands on the drags that begin on it.
class BuildingOperateMask final : public Component {
 public:
  Signal<> clicked, dragged, dropped;

  void Show(ActorBuilding* building) { _building = building; }
  void OnPointerClick(const PointerEvent& event) override {
    if (!event.dragged) clicked();
  }
  void OnBeginDrag(const PointerEvent& event) override {
    const auto hits = Pointer::AllUnder(event.start);
    _inDrag = _building && std::find(hits.begin(), hits.end(), _building->object) != hits.end();
    if (!_inDrag) return;
    Pointer::Send(_building->object, PointerCall::BeginDrag, event);
    dragged();
  }
  void OnEndDrag(const PointerEvent& event) override {
    if (!std::exchange(_inDrag, false)) return;
    if (_building) Pointer::Send(_building->object, PointerCall::EndDrag, event);
    dropped();
  }

 private:
  Ref<ActorBuilding> _building;
  bool _inDrag = false;
};
EXPORT_CLASS(BuildingOperateMask)

// The buttons around a building that the player selected. Argument: its instance id.
class UIBuildingOperatePop final : public WindowBase {
 public:
  void OnInit() override {
    WindowBase::OnInit();
    operateMask->clicked.Add(life, [this] { OnClickMask(); });
    operateMask->dragged.Add(life, [this] { root->SetActive(false); });
    operateMask->dropped.Add(life, [this] { OnDropped(); });
  }

  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::BattleState>([this] { OnClickClose(); });
    _building = BattleManager::GetBuilding(Arg<int>(0));
    operateMask->Show(_building.Get());
    const bool isBuilding = BattleManager::State() == EBattleState::Building;
    const auto* road = dynamic_cast<ActorRoad*>(_building.Get());
    btnSave->object->SetActive(road);
    btnInfo->object->SetActive(_building && !road && HasTemplate("TowerInfoPopup"));
    btnRot->object->SetActive(road);
    btnRot->object->grey = road && road->MoreValidResult() ? 0 : 1;
    btnCancel->object->SetActive(isBuilding);
    if (road) BattleRoot::Instance().OnOperateRoad(*road);
    ShowRing();
  }

  void OnLateFrame() override {
    if (_building && State() == EWindowState::Show) root->SetWorldPosition(OnWindow(_building->Trial().Centre()));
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
    BattleRoot::Instance().OnOperateRoad(*road);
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
  static constexpr int HINT = 50004;

  static glm::vec2 OnWindow(glm::vec2 world) {
    return UIManager::UICamera().ToWorld(BattleRoot::WorldPosToScreen(world));
  }

  void Leave() {
    BattleRoot::Instance().SetCameraPos(BattleManager::State());
    OnClickClose();
  }

  // A road piece waits until the player says yes or no; what stands already is left as it is.
  void OnClickMask() {
    if (!dynamic_cast<ActorRoad*>(_building.Get())) return OnClickSave();
    if (TimesModule::UseTimes(HINT))
      EffectManager::PlayEffect("eff_click", EWindowLayer::Popup, btnSave->object->WorldPosition(),
                                {.duration = 1.7f, .unscaleTime = true, .isRepeat = true});
  }

  void OnDropped() {
    if (!_building || _building->SelectState() == EBuildingSelectState::None) return Leave();
    ShowRing();
  }

  // The buttons come out of the building and spread to where the screen has room: all around it, or away from an edge.
  void ShowRing() {
    root->SetActive(true);
    if (!_building) return;
    const glm::vec2 at = BattleRoot::WorldPosToScreen(_building->Trial().Centre()) / Screen::Size();
    const bool isRoad = _building->BuildingType() == EBuildingType::Road;
    struct Arc {
      float start, sweep;
    };
    const Arc ARCS[3][3] = {// left, centre, right; from top to bottom
                            {{0, -90}, {180, 180}, {180, 90}},
                            {{90, -180}, {isRoad ? 150.f : 90.f, -360}, {90, 180}},
                            {{90, -90}, {180, -180}, {90, 90}}};
    const Arc& arc = ARCS[at.y > .8f ? 0 : at.y < .3f ? 2 : 1][at.x < .2f ? 0 : at.x > .8f ? 2 : 1];
    std::vector<Object*> buttons;
    for (Object* button : {btnSave->object, btnInfo->object, btnRot->object, btnCancel->object})
      if (button->IsActiveSelf()) buttons.push_back(button);
    const float count = static_cast<float>(buttons.size());
    const float step = arc.sweep / (arc.sweep > -360 ? std::max(count - 1, 1.f) : count);
    for (std::size_t i = 0; i < buttons.size(); ++i) {
      const float angle = (arc.start + step * static_cast<float>(i)) / 57.29578f;
      Tween::Stop(buttons[i]);
      Tween::Move(buttons[i], RADIUS * glm::vec2{std::cos(angle), std::sin(angle)})
          .From({0, 0})
          .For(GLIDE)
          .Ease(EEase::OutBack)
          .Unscaled();
    }
    Tween::Fade(root, 1).From(0).For(GLIDE).Unscaled();
  }

  Ref<ActorBuilding> _building;
  Bound<BuildingOperateMask> operateMask;
  Bound<Object> root;
  Bound<Button> btnSave, btnInfo, btnRot, btnCancel;
};
EXPORT_CLASS(UIBuildingOperatePop)
