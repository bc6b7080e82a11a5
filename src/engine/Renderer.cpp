#include "engine/Renderer.h"

#include <algorithm>

#include "engine/Screen.h"

namespace {
std::vector<Camera*> cameras;

// Passed down the tree while it is drawn.
struct Walk {
  DrawList& list;
  DrawOrder order;
  glm::vec2 heightAxis;
  int units = 0;
};

void DrawBelow(Walk& walk, const Object* object, const Affine& above, glm::vec2 aboveSize, glm::vec2 abovePivot, ClipBox clip, float alpha) {
  if (!object->IsActive() || object->alpha <= 0) return;
  alpha *= object->alpha;
  glm::vec2 size = object->size, at = object->position;
  if (aboveSize != glm::vec2{0, 0}) {
    size += (object->anchorMax - object->anchorMin) * aboveSize;
    at += (object->anchorMin + (object->anchorMax - object->anchorMin) * object->pivot - abovePivot) * aboveSize;
  }
  Affine toScreen = above * Affine::Of(at, object->rotation, object->scale);

  DrawOrder before = walk.order;
  if (object->sorting >= 0) {
    walk.order.layer = object->sorting;
    walk.order.order = object->order;
    walk.order.unit = ++walk.units;
    walk.order.inner = 0;
    // On the screen y grows upwards; sixteen steps a unit tell actors apart that stand almost level.
    glm::vec2 place = toScreen.at * walk.heightAxis;
    walk.order.height = walk.heightAxis == glm::vec2{0, 0} ? 0 : 32768 - static_cast<int>((place.x + place.y) * 8);
  } else {
    walk.order.inner += object->order;
  }

  DrawContext context{walk.list, toScreen, walk.order.Key(), clip, alpha};
  for (const auto& component : object->Components())
    if (component->Class().draws && component->IsRunning()) {
      auto* renderer = static_cast<Renderer*>(component.get());
      renderer->Draw(context);
      renderer->Clip(context);
    }
  if (!context.clip.IsEmpty())
    for (const Object* child : object->Children()) DrawBelow(walk, child, toScreen, size, object->pivot, context.clip, alpha);
  int units = walk.units;
  walk.order = before;
  walk.units = units;
}
}  // namespace

const std::vector<Camera*>& Camera::All() { return cameras; }

void Camera::OnEnabled() {
  auto after = std::upper_bound(cameras.begin(), cameras.end(), pass, [](int p, const Camera* c) { return p < c->pass; });
  cameras.insert(after, this);
}
void Camera::OnDisabled() { std::erase(cameras, this); }

glm::vec2 Camera::HalfView() const {
  glm::vec2 half = Screen::Size() * .5f;
  return halfHeight > 0 ? half * (halfHeight / half.y) : half;
}
Affine Camera::Projection() const {
  glm::vec2 half = Screen::Size() * .5f;
  float scale = halfHeight > 0 ? half.y / halfHeight : 1;
  return {scale, 0, 0, scale, half - object->WorldPosition() * scale};
}
glm::vec2 Camera::ToScreen(glm::vec2 world) const { return Projection() * world; }
glm::vec2 Camera::ToWorld(glm::vec2 point) const { return Projection().Back(point); }

void Camera::DrawAll(DrawList& list) {
  list.Begin(Screen::Size());
  for (const Camera* camera : cameras) {
    const Object* root = camera->Shown();
    Walk walk{list, {.pass = camera->pass}, camera->heightAxis};
    const Object* parent = root->Parent();
    Affine above = camera->Projection() * (parent ? parent->World() : Affine{});
    DrawBelow(walk, root, above, parent ? parent->Size() : glm::vec2{0, 0}, parent ? parent->pivot : glm::vec2{.5f, .5f}, {}, 1);
  }
  list.Sort();
}

EXPORT_CLASS(Camera)
