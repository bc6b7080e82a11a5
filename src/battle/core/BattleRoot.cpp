#include "battle/core/BattleRoot.h"

#include <glm/geometric.hpp>

#include "battle/board/BattleMap.h"
#include "battle/buildings/ActorBuilding.h"
#include "battle/buildings/ActorHole.h"
#include "battle/bullets/BulletBase.h"
#include "battle/core/BattleManager.h"
#include "battle/field/ActorDropBox.h"
#include "battle/field/AreaBase.h"
#include "battle/flow/BattleModeBase.h"
#include "config/ConstValue.h"
#include "engine/Pointer.h"
#include "engine/Screen.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "framework/GameEvents.h"
#include "framework/UIManager.h"

namespace {
Ref<BattleRoot> instance;

constexpr float SIZE_INIT = 8, LARGEST = 8.8f;  // half heights of the view

// What bars and panels cover of the screen, in its units, and the lonely buttons in the corners next to them.
struct Cover {
  float top, bottom, topLeft, corners;
};
constexpr Cover BUILDING{130, 332, 62, 100}, FIGHT{130, 214, 62, 0}, DRAGON{200, 332, 0, 0};
constexpr float CORNER = 110;  // how wide those are

const Rect& Board() {
  static const Rect board = BattleMap().BattleRect();
  return board;
}

// All cells on which a tower may stand.
Rect Places() {
  Rect places;
  for (int cell = 0; cell < GRID_MAX; ++cell)
    if (BattleManager::Map().CheckIndexValid(cell)) places.Add(GetGridRectByIndex(cell));
  return places;
}

template <class T>
void HideAll(const Object& root) {
  std::vector<T*> all;
  root.CollectBelow(all);
  for (T* one : all) one->Hide();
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

// The camera's place nearest to `at` from which it sees nothing beyond the ground.
glm::vec2 Inside(const Rect& ground, glm::vec2 at, float size) {
  const glm::vec2 half{size * Aspect(), size}, centre = ground.Centre();
  const auto clamp = [](float v, float min, float max, float middle) {
    return min > max ? middle : std::clamp(v, min, max);
  };
  return {clamp(at.x, ground.min.x + half.x, ground.max.x - half.x, centre.x),
          clamp(at.y, ground.min.y + half.y, ground.max.y - half.y, centre.y)};
}
}  // namespace

BattleRoot& BattleRoot::Instance() {
  if (!instance) Instantiate("BattleRoot");
  return *instance.Get();
}

void BattleRoot::OnCreated() {
  instance = this;
  _screen = Screen::Size();
  sceneCamera->halfHeight = SIZE_INIT;
  sceneCamera->heightAxis = {0, 1};
}

void BattleRoot::LoadMap(std::string_view ground, Colour light) {
  if (!sprMap) return;
  sprMap->SetSprite(ground);
  sprMap->colour = light;
  sprMap->object->SetActive(true);
  if (!sprBelow) return;
  sprBelow->SetSprite(ground);
  sprBelow->colour = light;
  sprBelow->object->position.y = 2 * sprMap->Bounds().min.y;
}

void BattleRoot::OnBattleState(EBattleState state) {
  for (Object* root : {ActorRoot.target, BuildingRoot.target, EffectRoot.target})
    root->SetActive(state != EBattleState::Start);
  SetCameraPos(state);
  Standby->OnBattleState(state);
}

void BattleRoot::ClearScene() {
  HideAll<BulletBase>(*EffectRoot);
  HideAll<AreaBase>(*EffectRoot);
  HideAll<ActorDropBox>(*EffectRoot);
  if (sprMap) sprMap->object->SetActive(false);
}

// ---- the camera

Rect BattleRoot::MapBounds() const {
  constexpr float BEHIND_TRAY = 2;
  Rect ground = sprMap && sprMap->Info() ? sprMap->Bounds() : Rect{};
  if (ground.Empty() || ground.Size().x <= 0) return Board();
  if (sprBelow) ground.min.y -= BEHIND_TRAY;
  return ground;
}

void BattleRoot::SetCameraPos(EBattleState state, const Rect* view) {
  const BattleModeBase* mode = BattleManager::BattleMode();
  const bool isDragon = mode && mode->BattleType() == EBattleType::Dragon;
  if (isDragon && (state == EBattleState::None || state == EBattleState::Start)) return;  // ShowGround looks around
  const bool isBuilding = isDragon || state == EBattleState::Start || state == EBattleState::Building;
  const Rect& used = BattleManager::Map().ViewRect();
  Rect rect = view ? *view : used.Empty() ? Board() : used;
  if (mode)
    for (const auto& [i, hole] : mode->waves.RaidHoles()) rect.Add(Rect::Around(hole->OutPos(), glm::vec2(GRID_SIZE)));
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
  const Cover& cover = isDragon ? DRAGON : isBuilding ? BUILDING : FIGHT;
  const float top = cover.top + Screen::Unsafe().top, bottom = cover.bottom + Screen::Unsafe().bottom;
  const View plain = Frame(rect, top, bottom);
  const bool needsTop = IsInCorner(plain, true, false, top + cover.topLeft);
  const bool needsBottom =
      IsInCorner(plain, false, false, bottom + cover.corners) || IsInCorner(plain, false, true, bottom + cover.corners);
  const View framed = Frame(rect, top + (needsTop ? cover.topLeft : 0), bottom + (needsBottom ? cover.corners : 0));
  MoveCamera(Inside(MapBounds(), framed.at, framed.size), framed.size);
}

void BattleRoot::ShowGround() {
  constexpr float NEAR = .8f;
  Camera* camera = sceneCamera;
  const Rect ground = MapBounds();
  const float all = std::min(ground.Size().y, ground.Size().x / Aspect()) / 2;
  Tween::Stop(camera->object);
  camera->object->position = _restingPos = ground.Centre();
  Tween::Sequence(camera->object)
      .Then(Tween::Value(camera->object, NEAR * all, all, [camera](float size) { camera->halfHeight = size; })
                .For(.5f)
                .Ease(EEase::InCubic)
                .Unscaled())
      .Pause(.8f)
      .Unscaled()
      .OnDone([this] { SetCameraPos(EBattleState::Wait); });
}

void BattleRoot::MoveCamera(glm::vec2 to, float size) {
  Camera* camera = sceneCamera;
  Tween::Stop(camera->object);
  const float seconds = std::min(glm::distance(camera->object->position, to) * .2f, .2f);
  _restingPos = to;
  const auto tell = [] { GlobalEvent::DispatchEvent<EGameEvent::BattleCameraUpdate>(); };
  Tween::Sequence(camera->object)
      .Then(Tween::Move(camera->object, to).For(seconds).Unscaled().OnStep(tell))
      .Join(Tween::Value(camera->object, camera->halfHeight, size, [camera](float s) { camera->halfHeight = s; })
                .For(seconds)
                .Unscaled()
                .OnStep(tell))
      .Unscaled();
}

void BattleRoot::OnOperateRoad(const ActorBuilding& road) {
  if (road.Trial().offsetIndex < 1) return SetCameraPos(BattleManager::State());
  const Rect view = BattleManager::Map().CalcViewRect(&road.Trial(), nullptr);
  SetCameraPos(BattleManager::State(), &view);
}

glm::vec2 BattleRoot::ToInterface(glm::vec2 world) { return UIManager::UICamera().ToWorld(WorldPosToScreen(world)); }

void BattleRoot::SetSkillRangePos(glm::vec2 pos, float scale) {
  if (!skillRange) return;
  skillRange->SetActive(true);
  if (const int cell = GetGridIndexByPos(pos); cell > 0) {
    skillRange->position = GetGridPos(cell);
    skillRange->scale = glm::vec2(scale * (1 + ConstValue::GridAndAtkRangeScale));
  }
}

// ---- fingers on the ground

bool BattleRoot::CanScroll() const {
  const auto buildings = BattleManager::Actors().buildings.All();
  return BattleManager::State() == EBattleState::Building && !BattleManager::GuideStep() &&
         std::none_of(buildings.begin(), buildings.end(), [](const ActorBuilding* building) {
           return building->SelectState() == EBuildingSelectState::Move;
         });
}

void BattleRoot::ScrollCameraSize(float size) {
  const glm::vec2 ground = MapBounds().Size() / 2.f;
  const float largest = std::max(ConstValue::MinCameraSize, std::min(ground.y, ground.x / Aspect()));
  sceneCamera->halfHeight = std::clamp(size, ConstValue::MinCameraSize, largest);
  PlaceCamera(sceneCamera->object->position);
}

void BattleRoot::PlaceCamera(glm::vec2 at) {
  Tween::Stop(sceneCamera->object);
  sceneCamera->object->position = _restingPos = Inside(MapBounds(), at, sceneCamera->halfHeight);
  GlobalEvent::DispatchEvent<EGameEvent::BattleCameraUpdate>();
}

void BattleRoot::OnLateFrame() {
  if (std::exchange(_screen, Screen::Size()) != Screen::Size() && BattleManager::BattleMode())
    SetCameraPos(BattleManager::State());
  if (Pointer::Spread() == 0 || !CanScroll()) return;
  const Object* under = Pointer::Under(Pointer::Get().at);
  if (!under || !under->IsBelow(object)) return;  // a window takes them
  // Two fingers keep the same ground between them.
  ScrollCameraSize(sceneCamera->halfHeight * (1 - 2 * Pointer::Spread() / Screen::Size().y));
}

// Creatures and Ramparts hide buildings, but it is those that the player means.
ActorBuilding* BattleRoot::BuildingUnder(glm::vec2 screen) {
  for (const Object* under : Pointer::AllUnder(screen))
    if (ActorBuilding* building = under->GetAbove<ActorBuilding>()) return building;
  return nullptr;
}

void BattleRoot::OnBeginDrag(const PointerEvent& event) {
  _dragPrePos = event.start;
  _dragged = BuildingUnder(event.start);
  if (_dragged && !Pointer::Send(_dragged->object, PointerCall::BeginDrag, event)) _dragged = {};
}

void BattleRoot::OnDrag(const PointerEvent& event) {
  const glm::vec2 before = std::exchange(_dragPrePos, event.screen);
  if (CanScroll() && Pointer::Count() < 2)
    PlaceCamera(sceneCamera->object->position + ScreenToWorldPos(before) - ScreenToWorldPos(event.screen));
}

// Nothing gets lost behind the tray or beyond an edge: if more than a cell of it is hidden, the view glides back. Who
// has come closer only has to see some of it.
void BattleRoot::OnEndDrag(const PointerEvent& event) {
  if (const Ref<ActorBuilding> building = std::exchange(_dragged, {}); building) {
    Pointer::Send(building->object, PointerCall::EndDrag, event);
    return;
  }
  if (!CanScroll()) return;
  const Camera& camera = *sceneCamera;
  const float unit = 2 * camera.halfHeight / Screen::Size().y;
  Rect seen = Rect::Around(camera.object->position, camera.HalfView() * 2.f), used = BattleManager::Map().ViewRect();
  seen.max.y -= BUILDING.top * unit;
  seen.min.y += BUILDING.bottom * unit;
  const glm::vec2 margin = glm::min(used.Size() / 2.f, glm::vec2(GRID_SIZE));
  used = {used.min + margin, used.max - margin};
  const bool isClose = used.Size().x > seen.Size().x || used.Size().y > seen.Size().y;
  const bool isFine = isClose ? used.Contains(seen.Centre()) : seen.Contains(used.min) && seen.Contains(used.max);
  if (!isFine) SetCameraPos(BattleManager::State());
}

void BattleRoot::OnPointerClick(const PointerEvent& event) {
  ActorBuilding* building = BuildingUnder(event.screen);
  if (building && Pointer::Send(building->object, PointerCall::Click, event)) return;
  if (BattleModeBase* mode = BattleManager::BattleMode()) mode->OnClick(building);
}

void BattleRoot::Shake() {
  if (BattleManager::State() != EBattleState::Battle) return;
  Object* camera = sceneCamera->object;
  Tween::Stop(camera, true);
  camera->position = _restingPos;
  Tween::Shake(camera, {.1f, .1f}).For(.3f).OnDone([this, camera] { camera->position = _restingPos; });
}

// ---- the board's edges

bool BattleRoot::InRect(glm::vec2 pos) { return Board().Contains(pos); }
glm::vec2 BattleRoot::ClampPos(glm::vec2 pos) { return Board().Clamp(pos); }
float BattleRoot::GetHomeDistance(glm::vec2 pos) {
  return glm::distance(pos, BattleManager::Map().GetNearHomePos(pos));
}

EXPORT_CLASS(BattleRoot)
