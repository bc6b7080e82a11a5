#include "battle/core/BattleRoot.h"

#include <glm/geometric.hpp>

#include "battle/board/BattleMap.h"
#include "battle/core/BattleManager.h"
#include "battle/run/BattleData.h"
#include "config/ConstValue.h"
#include "engine/Screen.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "framework/GameEvents.h"
#include "framework/UIManager.h"

namespace {
Ref<BattleRoot> instance;

constexpr float SIZE_INIT = 8;  // half the height of the view

const Rect BOARD = BattleMap().BattleRect();

float Aspect() { return Screen::Size().x / Screen::Size().y; }
}  // namespace

BattleRoot& BattleRoot::Instance() {
  if (!instance) Instantiate("BattleRoot");
  return *instance.Get();
}

void BattleRoot::OnCreated() {
  instance = this;
  sceneCamera->halfHeight = SIZE_INIT;
}

void BattleRoot::LoadMap(std::string_view ground, Colour light) {
  if (!sprMap) return;
  sprMap->SetSprite(ground);
  sprMap->colour = light;
  sprMap->object->SetActive(true);
  const auto reflect = [&](Sprite* beyond, float edge) {
    if (!beyond) return;
    beyond->SetSprite(ground);
    beyond->colour = light;
    beyond->object->position.y = 2 * edge;
  };
  reflect(sprAbove, sprMap->Bounds().max.y);
  reflect(sprBelow, sprMap->Bounds().min.y);
}

void BattleRoot::HideMap() {
  if (sprMap) sprMap->object->SetActive(false);
}

// ---- the camera

Rect BattleRoot::MapBounds() const {
  constexpr float BEHIND_TRAY = 2;
  Rect ground = sprMap && sprMap->Info() ? sprMap->Bounds() : Rect{};
  if (ground.Empty() || ground.Size().x <= 0) return BOARD;
  if (sprBelow) ground.min.y -= BEHIND_TRAY;
  return ground;
}

glm::vec2 BattleRoot::Inside(glm::vec2 at, float size, float above) const {
  Rect ground = MapBounds();
  if (sprAbove) ground.max.y += above;
  const glm::vec2 half{size * Aspect(), size}, centre = ground.Centre();
  const auto clamp = [](float v, float min, float max, float middle) {
    return min > max ? middle : std::clamp(v, min, max);
  };
  return {clamp(at.x, ground.min.x + half.x, ground.max.x - half.x, centre.x),
          clamp(at.y, ground.min.y + half.y, ground.max.y - half.y, centre.y)};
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

glm::vec2 BattleRoot::ToInterface(glm::vec2 world) { return UIManager::UICamera().ToWorld(WorldPosToScreen(world)); }

void BattleRoot::SetSkillRangePos(glm::vec2 pos, float scale) {
  if (!skillRange) return;
  skillRange->SetActive(true);
  if (const int cell = GetGridIndexByPos(pos); cell > 0) {
    skillRange->position = GetGridPos(cell);
    skillRange->scale = glm::vec2(scale * (1 + ConstValue::GridAndAtkRangeScale));
  }
}

void BattleRoot::ScrollCameraSize(float size) {
  const glm::vec2 ground = MapBounds().Size() / 2.f;
  const float largest = std::max(ConstValue::MinCameraSize, std::min(ground.y, ground.x / Aspect()));
  sceneCamera->halfHeight = std::clamp(size, ConstValue::MinCameraSize, largest);
  PlaceCamera(sceneCamera->object->position);
}

void BattleRoot::PlaceCamera(glm::vec2 at) {
  Tween::Stop(sceneCamera->object);
  sceneCamera->object->position = _restingPos = Inside(at, sceneCamera->halfHeight);
  GlobalEvent::DispatchEvent<EGameEvent::BattleCameraUpdate>();
}

void BattleRoot::Shake() {
  if (BattleManager::State() != EBattleState::Battle) return;
  Object* camera = sceneCamera->object;
  Tween::Stop(camera, true);
  camera->position = _restingPos;
  Tween::Shake(camera, {.1f, .1f}).For(.3f).OnDone([this, camera] { camera->position = _restingPos; });
}

// ---- the board's edges

bool BattleRoot::InRect(glm::vec2 pos) { return BOARD.Contains(pos) && pos.x < BOARD.max.x && pos.y < BOARD.max.y; }
glm::vec2 BattleRoot::ClampPos(glm::vec2 pos) { return BOARD.Clamp(pos); }
float BattleRoot::GetHomeDistance(glm::vec2 pos) {
  return glm::distance(pos, BattleManager::Map().GetNearHomePos(pos));
}

EXPORT_CLASS(BattleRoot)
