#include <variant>

#include "battle/buildings/ActorBuilding.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/field/BattleActors.h"
#include "battle/run/BattleModule.h"
#include "config/ConstValue.h"
#include "engine/Layout.h"
#include "engine/Line.h"
#include "engine/Pointer.h"
#include "engine/Text.h"
#include "engine/Utf8.h"
#include "framework/UIExtension.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/GuideModule.h"
#include "tutorial/GuideDrag.h"
#include "tutorial/GuideMask.h"
#include "tutorial/GuideTargets.h"
#include "ui/battle/BattlePanelSkillView.h"

namespace {
GuideModule& Guide() { return GuideModule::Instance(); }
void EndStep() { GlobalEvent::DispatchEvent<EGameEvent::CurrGuideOver>(); }

// The building that a path of the board means, "building_2" on the tray or "grid_40": its place there counts.
ActorBuilding* FindBuilding(std::string_view path) {
  const int number = std::atoi(std::string(path.substr(path.rfind('_') + 1)).c_str());
  const bool isCell = path.find("grid_") != path.npos, isRoad = path.find("road_") != path.npos;
  int roads = 0;
  for (ActorBuilding* building : BattleManager::Actors().buildings.All()) {
    if (isCell   ? building->InBattle() && building->OffsetIndex() == number
        : isRoad ? building->InStandby() && building->BuildingType() == EBuildingType::Road && ++roads == number
                 : building->StandbyIndex() + 1 == number)
      return building;
  }
  return nullptr;
}
}  // namespace

// Shows the step of the tutorial that the player is at: a few words, a hand, and a hole in the dark around what he
// shall touch. It is open as long as the game runs, and in front of everything.
class GuideWindow final : public WindowBase {
 public:
  void OnInit() override {
    WindowBase::OnInit();
    mask->accepted.Add(life, [this] { OnTap(); });
    mask->missed.Add(life, [this] { Repeat(); });
    mask->skipped.Add(life, [] { Guide().CompleteCurrGroup(); });
  }

  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::StartGuide>([this] { OnExecuteGuide(); });
    AddListener<EGameEvent::CurrGuideOver>([this] {
      if (Guide().GuideCfg() != _guideCfg) Hide();  // otherwise the next step is here already
    });
    AddListener<EGameEvent::GuideGroupCompleted>([this] { Hide(); });
    Hide();
  }

  void OnLateFrame() override {
    // The player turned his phone or opened it, and all lies elsewhere.
    if (_guideCfg && _size != object->Size() && Pointer::Count() == 0) return OnExecuteGuide();
    if (_guideCfg && _guideCfg->GuideType == EGuideType::None)
      tip->alpha = GuideTargets::IsFree(_guideCfg->UIName) ? 1.f : 0.f;
    if (const Tap* tap = std::get_if<Tap>(&_pointing)) {
      if (IsDone(*tap)) return EndStep();
      if (Watch(tap->IsThere())) Show(*tap);
    } else if (const GuideDrag* drag = std::get_if<GuideDrag>(&_pointing)) {
      if (Watch(drag->IsThere())) Show(*drag);
    }
  }

  FIELDS_OF(WindowBase, mask, marks, hole, hand, line, handImg, puppet, tip, descTip)

 private:
  using ETouch = GuideMask::ETouch;

  // Something to touch, at which the hand points.
  struct Tap {
    Ref<Object> target;
    Reply<bool> pressed;  // perhaps before the hand could point at it
    bool IsThere() const { return target && target->IsActive(); }
  };

  void Hide() {
    _step.End();
    Tween::Stop(tip);
    if (std::exchange(_guideCfg, nullptr))  // mostly the next words follow at once, over the same button
      Tween::Fade(tip, 0).For(.1f).After(.1f).Unscaled();
    else
      tip->SetActive(false);
    _letters.Stop();
    _pointing.emplace<std::monostate>();
    _lost = _covered = 0;
    mask->DragTarget = {};
    mask->ShowMask({{0, 0}, {0, 0}}, ETouch::Free, 0);
    for (Object* part : {hole.target, hand.target}) part->SetActive(false);
  }

  void OnExecuteGuide() {
    Hide();
    _guideCfg = Guide().IsOpenGuide() ? Guide().GuideCfg() : nullptr;
    if (!_guideCfg) return;
    _size = object->Size();
    Log::Info("[{0}] OnExecuteGuide: {1}", GameTime::Frame(), _guideCfg->ID);
    Start(_step, Execute());
  }

  // Until the window of the step opens nobody notices it. What is not to be found there ends the lesson.
  Task<> Execute() {
    constexpr double TO_COME = 120;
    if (!co_await GuideTargets::Wait(_guideCfg->UIName, TO_COME)) co_return Guide().CompleteCurrGroup();
    switch (_guideCfg->GuideType) {
      case EGuideType::None: co_return Say(_guideCfg->Desc, {});
      case EGuideType::Talk: co_return co_await Talk();
      case EGuideType::Move: co_return co_await Move();
      default: co_return co_await Click();
    }
  }

  // From here on the player does what he is asked for, or nothing.
  void Ask() {
    Guide().StartGuide();
    UIManager::HoldPops(_step);
    if (BattleManager::State() == EBattleState::Battle) GameTime::Pause(_step, "tutorial");
    Cover({{0, 0}, {0, 0}}, ETouch::None);
  }
  void Cover(const Rect& area, ETouch touch) {
    constexpr float DARKNESS = .85f;
    mask->ShowMask(area, touch, _guideCfg->IsShowMask ? DARKNESS : 0);
  }
  Rect Screen() const { return Rect::Around(object->WorldPosition(), object->Size()); }

  // A tap that the mask took, or let through to what the step is about.
  void OnTap() {
    if (_letters.IsPlaying())
      _letters.Stop(true);
    else
      EndStep();
  }

  // True while the player sees what he is asked for. Once it has gone, the lesson ends; if something covers it, the
  // step begins anew.
  bool Watch(bool isThere) {
    if (Lasts(_lost, !isThere)) {
      Guide().CompleteCurrGroup();
      return false;
    }
    if (Lasts(_covered, !GuideTargets::IsFree(_guideCfg->UIName)) && Pointer::Count() == 0) {
      OnExecuteGuide();
      return false;
    }
    return isThere;
  }

  // Counts for how long something is so. A moment of it is no reason to do anything.
  static bool Lasts(float& seconds, bool isSo) {
    constexpr float PATIENCE = .5f;
    seconds = isSo ? seconds + GameTime::UnscaledDelta() : 0;
    return seconds > PATIENCE;
  }

  // ---- something to tap

  Task<> Click() {
    const std::vector<Object*> targets = co_await GuideTargets::ToClick();
    if (targets.size() < _guideCfg->ClickPath.size()) co_return Guide().CompleteCurrGroup();
    const ETouch touch = _guideCfg->GuideType == EGuideType::Click ? ETouch::Hole : ETouch::Caught;
    if (targets.empty()) {
      Ask();
      Cover(Screen(), touch);
      co_return Say(_guideCfg->Desc, {});
    }
    const Tap tap{targets.front()};
    if (Button* button = tap.target ? tap.target->Get<Button>() : nullptr)
      button->clicked.Add(_step, [pressed = tap.pressed] { pressed.Set(true); });
    // Who is faster than the hand needs none.
    const auto isFaster = [this, tap] { return IsDone(tap) || !tap.IsThere(); };
    co_await Until([&, clears = Needs(EGuideNeed::EmptyTray)] {
      // A tap that has begun still reaches its button.
      return isFaster() || (Pointer::Count() == 0 && (!clears || IsTrayEmpty()));
    });
    if (isFaster() || !CanPay()) co_return EndStep();
    Ask();
    if (BattleSkillView* skill = tap.target->Get<BattleSkillView>()) skill->MakeReady();
    _pointing = tap;
    Cover(AreaOf(*tap.target.Get()), touch);
    hole->SetActive(_guideCfg->IsShowMask);
    if (_guideCfg->ClickSize.empty()) ShowHand(false);  // an area has several things to read and to tap
    Show(tap);
    Say(_guideCfg->Desc, AreaOf(*tap.target.Get()));
  }

  // A finger that slips on a button presses it all the same.
  bool IsDone(const Tap& tap) const { return tap.pressed.IsSet() || IsNextOpen(); }
  // The tap has led to the window of the next step, or the player is there already. On the board it may be about
  // something else.
  bool IsNextOpen() const {
    const ::GuideCfg* next = Guide().NextStep();
    return next && _guideCfg->UIName != "BattleRoot" && next->UIName != _guideCfg->UIName &&
           UIManager::GetOpenedWindow(next->UIName);
  }
  bool Needs(EGuideNeed need) const { return std::count(_guideCfg->Needs.begin(), _guideCfg->Needs.end(), need); }
  // Who has spent his Pennies on new offers already knows how.
  bool CanPay() const {
    const BattleData* run = BattleModule::Instance().Data();
    return !Needs(EGuideNeed::Pennies) || (run && run->Coin >= ConstValue::BattleRefreshCost);
  }
  // What fits nowhere may lie there.
  static bool IsTrayEmpty() {
    const auto all = BattleManager::Actors().buildings.All();
    return std::none_of(all.begin(), all.end(), [](const ActorBuilding* one) { return one->CanBePlaced(); });
  }

  Rect AreaOf(const Object& target) const {
    const Camera& camera = *Camera::Of(target);
    const glm::vec2 own = target.Size(), size = own.x > 0 ? own : glm::vec2{GRID_SIZE, GRID_SIZE};
    const auto place = [&](glm::vec2 part) {
      return UIManager::UICamera().ToWorld(
          camera.ToScreen(target.ToWorld((part - (own.x > 0 ? target.pivot : glm::vec2{.5f, .5f})) * size)));
    };
    Rect area{place({0, 0}), place({1, 1})};
    if (_guideCfg->ClickSize.size() == 2)
      area = Rect::Around(area.Centre(), {_guideCfg->ClickSize[0], _guideCfg->ClickSize[1]});
    return area;
  }

  void Show(const Tap& tap) {
    constexpr float RIM = 20;
    const Rect area = AreaOf(*tap.target.Get());
    mask->MoveHole(area);
    hole->SetWorldPosition(area.Centre());
    hole->size = area.Size() + RIM;
    const auto& parts = tap.target->Children();  // of several things it points at the first
    const auto first = std::find_if(parts.begin(), parts.end(),
                                    [](const Object* part) { return part->IsActive() && part->Get<Button>(); });
    hand->SetWorldPosition(first == parts.end() || tap.target->Get<Button>() ? area.Centre() : (*first)->Middle());
  }

  void ShowHand(bool drags) {
    hand->SetActive(true);
    hand->alpha = 1;
    handImg->SetActive(drags);
    puppet->SetActive(!drags);
  }

  // ---- something to drag

  Task<> Move() {
    Ask();
    const std::vector<Object*> from = co_await GuideTargets::ToClick(), cells = co_await GuideTargets::ToMove();
    ActorBuilding* building = FindBuilding(_guideCfg->ClickPath.front());
    if (!building || from.empty() || cells.size() < _guideCfg->MovePath.size() || !cells.back())
      co_return Guide().CompleteCurrGroup();
    mask->DragTarget = building->object;
    const GuideDrag& drag = _pointing.emplace<GuideDrag>(*building, from.front(), cells, marks);
    ShowHand(true);
    Say(_guideCfg->Desc, {});
    Show(drag);
  }

  void Show(const GuideDrag& drag) {
    constexpr float BELOW_TRAY = 164;  // the words: over the button that the player does not need yet
    drag.Show(*hand, *line);
    if (_guideCfg->DescPos.empty())
      tip->SetWorldPosition({object->WorldPosition().x, BattleRoot::ToInterface(drag.From()).y - BELOW_TRAY});
  }

  // ---- words

  Task<> Talk() {
    constexpr float LETTER = .03f;
    constexpr double TO_READ = 1.5;
    Ask();
    Cover(Screen(), ETouch::Caught);
    Say(_guideCfg->Talk, {});
    const std::string text = Util::GetLocalize(_guideCfg->Talk);
    _letters = UIExtension::DOText(descTip, text, LETTER * static_cast<float>(Utf16Length(text))).Unscaled();
    co_await Until([this] { return !_letters.IsPlaying(); });
    co_await UnscaledSeconds(TO_READ);
    ShowHand(false);  // a tap goes on
    hand->SetWorldPosition(tip->Middle() + tip->Size() * glm::vec2{.42f, -.4f});
  }

  // Who tapped elsewhere has not seen them yet.
  void Repeat() {
    if (GuideDrag* drag = std::get_if<GuideDrag>(&_pointing)) drag->Repeat();
    Tween::Stop(tip);
    tip->scale = {1, 1};
    Tween::PunchScale(tip, {.12f, .12f}, 2).For(.3f).Unscaled();
  }

  // Beside what the words are about, on the side where there is more room; in the middle if that is nothing.
  void Say(const std::string& key, const Rect& about) {
    constexpr float GAP = 34, BELOW_HAND = 110;
    if (key.empty()) return;
    const float from = tip->IsActiveSelf() && tip->alpha > 0 ? .9f : 0;
    tip->SetActive(true);
    tip->alpha = 1;
    descTip->SetText(Util::GetLocalize(key));
    Layout::Rebuild(tip);
    const float middle = object->WorldPosition().y, half = tip->Size().y / 2;
    if (_guideCfg->DescPos.size() == 2)
      tip->position = FromEdge({_guideCfg->DescPos[0], _guideCfg->DescPos[1]});
    else if (about.Empty())
      tip->position = {0, 0};
    else
      tip->position = {0, about.Centre().y < middle ? about.max.y - middle + GAP + half
                                                    : about.min.y - middle - GAP - BELOW_HAND - half};
    Tween::Stop(tip);
    Tween::Scale(tip, 1).From(from).For(.2f).Ease(EEase::OutBack).Unscaled();
    PlayControlSound("say");
  }

  // A taller phone has its controls further from the middle, and so the words.
  glm::vec2 FromEdge(glm::vec2 place) const {
    constexpr float SHORTEST = 1280;
    return {place.x, place.y + std::copysign((object->Size().y - SHORTEST) / 2, place.y)};
  }

  const GuideCfg* _guideCfg = nullptr;
  Life _step;
  Tween _letters;                                          // words that come one letter after the other
  std::variant<std::monostate, Tap, GuideDrag> _pointing;  // at what the player is asked for
  float _lost = 0;                                         // seconds since that was there ...
  float _covered = 0;                                      // ... or since something lies above its window
  glm::vec2 _size{0, 0};                                   // of the screen when the step began
  Bound<GuideMask> mask;
  Bound<Object> marks, hole, hand, handImg, puppet, tip;
  Bound<Trail> line;
  Bound<Text> descTip;
};
EXPORT_CLASS(GuideWindow)
