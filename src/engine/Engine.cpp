#include "engine/Engine.h"

#include "engine/Collider.h"
#include "engine/Layout.h"
#include "engine/Object.h"
#include "engine/Pointer.h"
#include "engine/Renderer.h"
#include "engine/Store.h"
#include "engine/Task.h"
#include "engine/Time.h"
#include "engine/Tween.h"

namespace Engine {
namespace {
std::function<void()> update, lateUpdate;
DrawList list;
}  // namespace

void SetUpdate(std::function<void()> before, std::function<void()> after) {
  update = std::move(before);
  lateUpdate = std::move(after);
}

void Frame() {
  GameTime::Step();
  if (update) update();
  Scene::StepFrame();
  Tween::Step();
  Tasks::StepFrame();
  Collisions::Step();
  if (lateUpdate) lateUpdate();
  Scene::StepLateFrame();
  Scene::EndFrame();
  Layout::Step();
  Tasks::StepEndOfFrame();
  Pointer::EndFrame();
  GameStore().Commit();
}

const DrawList& BuildDrawList() {
  Camera::DrawAll(list);
  return list;
}

void Clear() {
  Tasks::Clear();
  Tween::Clear();
  Scene::Clear();
  SetUpdate({}, {});
  GameTime::Reset();
}
}  // namespace Engine
