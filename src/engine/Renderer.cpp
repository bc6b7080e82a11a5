#include "engine/Renderer.h"

#include <algorithm>
#include <array>

#include "engine/Fetch.h"
#include "engine/Screen.h"

namespace {
std::vector<Camera*> cameras;

struct Hit {
  std::uint64_t key;
  Object* object;
  float miss;  // how far beside it the finger is
};

// A frame comes by about the same objects as the one before: while one is drawn, those some steps later are fetched.
class Trail {
 public:
  void Begin() {
    _at = 0;
    for (std::size_t i = 0; i < AHEAD; ++i) FetchAll(_seen[i]);
  }
  void Pass(const Object* object) {
    FetchAll(_seen[(_at + AHEAD) % _seen.size()]);
    _seen[_at++ % _seen.size()] = {object, object->FirstRenderer(), object->Children().data()};
  }

 private:
  static constexpr std::size_t AHEAD = 32;
  struct Seen {
    const void *object = nullptr, *renderer = nullptr, *children = nullptr;
  };
  static void FetchAll(const Seen& seen) {
    Fetch(seen.object, Object::HOT);
    if (seen.renderer) Fetch(seen.renderer, 128);
    if (!seen.children) return;
    Fetch(seen.children);
    Fetch(static_cast<const char*>(seen.object) + Object::HOT);  // how many there are
  }
  std::array<Seen, 8192> _seen;  // what lies behind them is fetched in vain
  std::size_t _at = 0;
};
Trail trail;

// Goes down the tree to draw it, or to find what a finger touches: what is drawn last is hit first.
struct Walk {
  DrawOrder order;  // of what was last drawn as one
  glm::vec2 heightAxis;
  std::vector<Hit>* hits = nullptr;
  glm::vec2 finger{0, 0};
};

// How far the finger is beside a small control that it means, or 0.
float MissOf(const Component& control, const DrawContext& context, glm::vec2 at) {
  if (!(control.Class().pointerCalls & BitOf(PointerCall::Click)) || context.size == glm::vec2{0, 0}) return 0;
  const float scale = glm::length(glm::vec2{context.toScreen.a, context.toScreen.b});
  const Rect place = context.Bounds();
  constexpr float INSIDE = .1f;
  const glm::vec2 nearest = glm::clamp(at, place.min + INSIDE, place.max - INSIDE),
                  miss = glm::abs(at - nearest) * scale;
  const glm::vec2 reach = (Camera::THUMB - context.size * scale) * .5f;
  return miss.x <= std::max(0.f, reach.x) && miss.y <= std::max(0.f, reach.y) && control.Catches(nearest)
             ? glm::length(miss)
             : 0;
}

// Whether a finger there means it and nothing beside it, other than on a card, a mask or the ground of a scene.
bool IsSmallControl(const Object* hit) {
  constexpr int PRESS = BitOf(PointerCall::Down) | BitOf(PointerCall::Up) | BitOf(PointerCall::Click);
  for (const Object* object = hit; object; object = object->Parent())
    for (const auto& component : object->Components())
      if (component->IsRunning() && component->Class().pointerCalls & PRESS)
        return object->Size() == glm::vec2{0, 0} ? object == hit
                                                 : std::min(object->Size().x, object->Size().y) < 2 * Camera::THUMB;
  return false;
}

// Seldom asked, and drawing goes faster without it inside.
[[gnu::noinline]] void TouchObject(Walk& walk, Object* object, DrawContext& context) {
  ClipBox finger = ClipBox::Of(walk.finger, walk.finger);
  auto isInside = [&] {
    const ClipBox& c = context.clip;
    return finger.left >= c.left && finger.left <= c.right && finger.top >= c.bottom && finger.top <= c.top;
  };
  glm::vec2 at = context.toScreen.Back(walk.finger);
  bool isHit = false;
  float miss = 0;
  for (const auto& component : object->Components()) {
    if (!component->IsRunning()) continue;
    if (isInside()) {
      isHit |= component->Catches(at);
      miss = std::max(miss, MissOf(*component, context, at));
    }
    if (component->Class().draws) static_cast<Renderer*>(component.get())->Clip(context);
  }
  if (isHit || miss > 0) walk.hits->push_back({context.key, object, isHit ? 0 : miss});
}

// Whether there is anything to draw or to touch.
bool Meet(const Walk& walk, const Object* object) {
  if (!walk.hits) trail.Pass(object);
  return object->IsActive() && !object->IsDestroyed() && object->scale.x != 0 && object->scale.y != 0 &&
         (walk.hits || (object->alpha > 0 && (object->FirstRenderer() || object->HasChildren())));
}

void DrawBelow(Walk& walk, Object* object, const DrawContext& above) {
  glm::vec2 size = object->size, at = object->position;
  if (above.size != glm::vec2{0, 0}) {
    size += (object->anchorMax - object->anchorMin) * above.size;
    at += (object->anchorMin + (object->anchorMax - object->anchorMin) * object->pivot - above.pivot) * above.size;
  }
  const float held = walk.hits ? 1 : object->pressed;  // it shrinks for the eye, not from under the finger
  DrawContext own{.list = above.list,
                  .toScreen = above.toScreen.With(at, object->rotation, object->scale * held),
                  .key = above.key,
                  .clip = above.clip,
                  .alpha = above.alpha * object->alpha,
                  .grey = std::max(above.grey, object->grey),
                  .size = size};
  // Things of the board have no size, and so no use for what lies in the next line of memory.
  if (size != glm::vec2{0, 0}) own.pivot = object->pivot;
  if (object->sorting >= 0) {
    walk.order.layer = object->sorting;
    walk.order.order = object->order;
    ++walk.order.unit;
    // On the screen y grows upwards; sixteen steps a unit tell actors apart that stand almost level.
    glm::vec2 place = own.toScreen.at * walk.heightAxis;
    walk.order.height = walk.heightAxis == glm::vec2{0, 0} ? 0 : 32768 - static_cast<int>((place.x + place.y) * 8);
    own.key = walk.order.Key();
  } else if (object->order != 0) {
    own.key = DrawOrder::Inside(own.key, object->order);
  }

  if (walk.hits)
    TouchObject(walk, object, own);
  else
    for (Renderer* renderer = object->FirstRenderer(); renderer; renderer = renderer->Next())
      if (renderer->IsRunning()) renderer->Draw(own);
  if (object->HasChildren() && !own.clip.IsEmpty())
    for (Object* child : object->Children())
      if (Meet(walk, child)) DrawBelow(walk, child, own);
}
}  // namespace

const std::vector<Camera*>& Camera::All() { return cameras; }

void Camera::OnEnabled() {
  auto after =
      std::upper_bound(cameras.begin(), cameras.end(), pass, [](int p, const Camera* c) { return p < c->pass; });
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

const Camera* Camera::Of(const Object& object) {
  for (std::size_t i = cameras.size(); i-- > 0;)
    if (object.IsBelow(cameras[i]->Shown())) return cameras[i];
  return nullptr;
}

namespace {
void WalkAll(DrawList& list, std::vector<Hit>* hits, glm::vec2 finger) {
  const ClipBox all = ClipBox::Of({0, 0}, Screen::Size());
  for (const Camera* camera : cameras) {
    Object* root = camera->Shown();
    Walk walk{.order = {.pass = camera->pass}, .heightAxis = camera->heightAxis, .hits = hits, .finger = finger};
    const Object* parent = root->Parent();
    if (!Meet(walk, root)) continue;
    DrawBelow(walk, root,
              {.list = list,
               .toScreen = camera->Projection() * (parent ? parent->World() : Affine{}),
               .key = walk.order.Key(),
               .clip = all,
               .size = parent ? parent->Size() : glm::vec2{0, 0},
               .pivot = parent ? parent->pivot : glm::vec2{.5f, .5f}});
  }
}
}  // namespace

void Camera::DrawAll(DrawList& list, int frames) {
  list.Begin(Screen::Size(), frames);
  trail.Begin();
  WalkAll(list, nullptr, {0, 0});
  list.Sort();
}

void Camera::FindHits(glm::vec2 finger, std::vector<Object*>& hits) {
  static DrawList none;
  static std::vector<Hit> found;
  found.clear();
  WalkAll(none, &found, finger);
  std::stable_sort(found.begin(), found.end(), [](const Hit& a, const Hit& b) { return a.key < b.key; });
  hits.clear();
  const Hit* meant = nullptr;
  for (std::size_t i = found.size(); i-- > 0;) {
    const Hit& hit = found[i];
    if (hit.miss == 0)
      hits.push_back(hit.object);
    else if (hits.empty() && (!meant || hit.miss < meant->miss))
      meant = &hit;
  }
  if (meant && (hits.empty() || !IsSmallControl(hits.front()))) hits.insert(hits.begin(), meant->object);
}

EXPORT_CLASS(Camera)
