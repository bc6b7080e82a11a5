#include "battle/buildings/BattleView.h"

#include "battle/board/BattleMap.h"
#include "battle/buildings/ActorBuilding.h"
#include "battle/buildings/BattleBuildings.h"
#include "battle/buildings/BattleStandby.h"
#include "battle/core/BattleManager.h"
#include "battle/core/BattleRoot.h"
#include "battle/field/BattleActors.h"
#include "battle/run/BattleData.h"
#include "config/ConstValue.h"
#include "engine/Pointer.h"
#include "engine/Screen.h"
#include "engine/Tween.h"

namespace {
constexpr float LARGEST = 8.8f;  // half height of the view

// What bars and panels cover of the screen, in its units, and the lonely buttons in the corners next to them.
struct Cover {
  float top, bottom, topLeft, corners;
};
constexpr Cover BUILDING{130, 332, 62, 100}, FIGHT{130, 214, 62, 0}, DRAGON{200, 332, 0, 0};
constexpr float CORNER = 110;  // how wide those are

const Cover& CoverIn(EBattleState state) {
  if (BattleManager::AgainstDragon()) return DRAGON;
  return state == EBattleState::Start || state == EBattleState::Building ? BUILDING : FIGHT;
}

// All cells on which a tower may stand.
Rect Places() {
  Rect places;
  for (int cell = 0; cell < GRID_MAX; ++cell)
    if (BattleManager::Map().CheckIndexValid(cell)) places.Add(GetGridRectByIndex(cell));
  return places;
}

float Aspect() { return Screen::Size().x / Screen::Size().y; }

// A view that shows the whole rectangle in the middle of what is not covered.
struct View {
  glm::vec2 at;
  float size;
  float Unit() const { return 2 * size / Screen::Size().y; }  // of the screen, on the board
};
View Frame(const Rect& rect, float above, float below) {
  const float height = Screen::Size().y;
  const float fit = std::max(rect.Size().x / Aspect(), rect.Size().y * height / (height - above - below)) / 2;
  View view{rect.Centre(), std::clamp(fit, ConstValue::MinCameraSize, LARGEST)};
  view.at.y -= (below - above) / 2 * view.Unit();
  return view;
}

// Whether something that the player may touch lies in a corner of the view: at its left or right edge, so near to the
// upper or lower one.
bool IsInCorner(const View& view, bool isTop, bool isRight, float height) {
  const glm::vec2 half = glm::vec2{Aspect(), 1} * view.size, way{isRight ? 1 : -1, isTop ? 1 : -1};
  const glm::vec2 inner = half - glm::vec2{CORNER, height} * view.Unit();
  for (int cell = 0; cell < GRID_MAX; ++cell) {
    if (BattleManager::Map().GetGridState(cell) <= GRID_EMPTY && !BattleManager::Map().CheckIndexValid(cell)) continue;
    const glm::vec2 outwards = (GetGridPos(cell) - view.at) * way + GRID_SIZE / 2;
    if (outwards.x > inner.x && outwards.y > inner.y) return true;
  }
  return false;
}

// Shows the rectangle between the bars, and what may be touched beside the buttons in the corners.
View FrameUncovered(const Rect& rect, const Cover& cover) {
  const float top = cover.top + Screen::Unsafe().top, bottom = cover.bottom + Screen::Unsafe().bottom;
  const View plain = Frame(rect, top, bottom);
  const bool needsTop = IsInCorner(plain, true, false, top + cover.topLeft);
  const bool needsBottom =
      IsInCorner(plain, false, false, bottom + cover.corners) || IsInCorner(plain, false, true, bottom + cover.corners);
  return Frame(rect, top + (needsTop ? cover.topLeft : 0), bottom + (needsBottom ? cover.corners : 0));
}
}  // namespace

BattleView& BattleView::Instance() {
  Object* scene = BattleRoot::Instance().object;
  auto* view = scene->Get<BattleView>();
  return view ? *view : *scene->Add<BattleView>();
}

void BattleView::OnCreated() { _screen = Screen::Size(); }

void BattleView::OnBattleState(EBattleState state) {
  const BattleRoot& scene = BattleRoot::Instance();
  for (Object* root : {scene.ActorRoot.target, scene.BuildingRoot.target, scene.EffectRoot.target})
    root->SetActive(state != EBattleState::Start);
  SetCameraPos(state);
  BattleStandby::Instance().OnBattleState(state);
}

// ---- what the camera frames

void BattleView::SetCameraPos(EBattleState state, const Rect* view) {
  const bool isDragon = BattleManager::AgainstDragon();
  if (isDragon && (state == EBattleState::None || state == EBattleState::Start)) return;  // ShowGround looks around
  const bool isBuilding = isDragon || state == EBattleState::Start || state == EBattleState::Building;
  const Rect& used = BattleManager::Map().ViewRect();
  Rect rect = view ? *view : used.Empty() ? BattleMap().BattleRect() : used;
  if (isDragon) {  // his mane is wider than the road
    rect.min.x -= GRID_SIZE * .4f;
    rect.max.x += GRID_SIZE * .4f;
  }
  for (glm::vec2 hole : sideHoles) rect.Add(Rect::Around(hole, glm::vec2(GRID_SIZE)));
  for (const ActorBuilding* building : BattleManager::Actors().buildings.All())
    for (int cell : building->Place().cells) rect.Add(GetGridRectByIndex(cell));
  if (const Rect places = isBuilding ? Places() : Rect(); !places.Empty()) {
    rect.min.x = std::min(rect.min.x, places.min.x);
    rect.max.x = std::max(rect.max.x, places.max.x);
    rect.max.y += GRID_SIZE / 2;
  } else {  // a boss is taller than his road, and his bar hangs above him
    rect.min.x -= GRID_SIZE / 2;
    rect.max.x += GRID_SIZE / 2;
    rect.max.y += GRID_SIZE * 1.5f;
  }
  const View framed = FrameUncovered(rect, CoverIn(state));
  const float underBars = isBuilding ? 0 : (FIGHT.top + Screen::Unsafe().top) * framed.Unit();
  BattleRoot& scene = BattleRoot::Instance();
  scene.MoveCamera(scene.Inside(framed.at, framed.size, underBars), framed.size);
}

Rect BattleView::Seen() {
  const Cover& cover = CoverIn(BattleManager::State());
  const Camera& camera = *BattleRoot::Instance().sceneCamera;
  const float unit = 2 * camera.halfHeight / Screen::Size().y;
  Rect seen = Rect::Around(camera.object->position, camera.HalfView() * 2.f);
  seen.max.y -= (cover.top + Screen::Unsafe().top) * unit;
  seen.min.y += (cover.bottom + Screen::Unsafe().bottom) * unit;
  return seen;
}

void BattleView::ShowGround() {
  constexpr float NEAR = .8f;
  BattleRoot& scene = BattleRoot::Instance();
  Camera* camera = scene.sceneCamera;
  const Rect ground = scene.MapBounds();
  const float all = std::min(ground.Size().y, ground.Size().x / Aspect()) / 2;
  scene.PlaceCamera(ground.Centre());
  Tween::Sequence(camera->object)
      .Then(Tween::Value(camera->object, NEAR * all, all, [camera](float size) { camera->halfHeight = size; })
                .For(.5f)
                .Ease(EEase::InCubic)
                .Unscaled())
      .Pause(.8f)
      .Unscaled()
      .OnDone([this] { SetCameraPos(EBattleState::Wait); });
}

void BattleView::OnOperateRoad(const ActorBuilding& road) {
  if (road.Trial().offsetIndex < 1) return SetCameraPos(BattleManager::State());
  const Rect view = BattleManager::Map().CalcViewRect(&road.Trial(), nullptr);
  SetCameraPos(BattleManager::State(), &view);
}

// ---- fingers on the ground

bool BattleView::CanScroll() const {
  const auto buildings = BattleManager::Actors().buildings.All();
  return BattleManager::State() == EBattleState::Building && !BattleManager::GuideStep() &&
         std::none_of(buildings.begin(), buildings.end(), [](const ActorBuilding* building) {
           return building->SelectState() == EBuildingSelectState::Move;
         });
}

void BattleView::OnLateFrame() {
  if (std::exchange(_screen, Screen::Size()) != Screen::Size() && BattleManager::BattleMode())
    SetCameraPos(BattleManager::State());
  if (Pointer::Spread() == 0 || !CanScroll()) return;
  const Object* under = Pointer::Under(Pointer::Get().at);
  if (!under || !under->IsBelow(object)) return;  // a window takes them
  // Two fingers keep the same ground between them.
  BattleRoot::Instance().ScrollCameraSize(BattleRoot::Instance().sceneCamera->halfHeight *
                                          (1 - 2 * Pointer::Spread() / Screen::Size().y));
}

// Creatures and Ramparts hide buildings, but it is those that the player means.
ActorBuilding* BattleView::BuildingUnder(glm::vec2 screen) {
  for (const Object* under : Pointer::AllUnder(screen))
    if (ActorBuilding* building = under->GetAbove<ActorBuilding>()) return building;
  return nullptr;
}

void BattleView::OnBeginDrag(const PointerEvent& event) {
  _finger = event.finger;
  _dragPrePos = event.start;
  _dragged = BuildingUnder(event.start);
  if (_dragged && !Pointer::Send(_dragged->object, PointerCall::BeginDrag, event)) _dragged = {};
}

void BattleView::OnDrag(const PointerEvent& event) {
  const glm::vec2 before = std::exchange(_dragPrePos, event.screen);
  if (std::exchange(_finger, event.finger) != event.finger) return;  // the last of two goes on from where it is
  BattleRoot& scene = BattleRoot::Instance();
  if (CanScroll() && Pointer::Count() < 2)
    scene.PlaceCamera(scene.sceneCamera->object->position + BattleRoot::ScreenToWorldPos(before) -
                      BattleRoot::ScreenToWorldPos(event.screen));
}

// Nothing gets lost behind the tray or beyond an edge: if more than a cell of it is hidden, the view glides back. Who
// has come closer only has to see some of it.
void BattleView::OnEndDrag(const PointerEvent& event) {
  if (const Ref<ActorBuilding> building = std::exchange(_dragged, {}); building) {
    Pointer::Send(building->object, PointerCall::EndDrag, event);
    return;
  }
  if (!CanScroll()) return;
  const Rect seen = Seen();
  Rect used = BattleManager::Map().ViewRect();
  const glm::vec2 margin = glm::min(used.Size() / 2.f, glm::vec2(GRID_SIZE));
  used = {used.min + margin, used.max - margin};
  const bool isClose = used.Size().x > seen.Size().x || used.Size().y > seen.Size().y;
  const bool isFine = isClose ? used.Contains(seen.Centre()) : seen.Contains(used.min) && seen.Contains(used.max);
  if (!isFine) SetCameraPos(BattleManager::State());
}

void BattleView::OnPointerClick(const PointerEvent& event) {
  ActorBuilding* building = BuildingUnder(event.screen);
  if (building && Pointer::Send(building->object, PointerCall::Click, event)) return;
  BattleManager::Buildings().OnClick(building);
}

EXPORT_CLASS(BattleView)
