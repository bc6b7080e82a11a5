#include "tutorial/GuideMask.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "config/ConstValue.h"
#include "engine/Pointer.h"
#include "engine/Time.h"

void GuideMask::ShowMask(const Rect& hole, ETouch touch, float darkness) {
  _hole = hole;
  _touch = touch;
  _darkness = darkness;
  _startTime = GameTime::UnscaledNow();
  _missClickTimes = 0;
  skipButton->SetActive(false);
}

void GuideMask::OnFrame() {
  constexpr float FADE = .2f;
  const float step = GameTime::UnscaledDelta() / FADE;
  _shade = std::clamp(_darkness, _shade - step, _shade + step);
  if (!skipButton->IsActiveSelf() && _missClickTimes >= ConstValue::SkipGuideMissClickTimes &&
      GameTime::UnscaledNow() - _startTime > ConstValue::SkipGuideWaitTime)
    skipButton->SetActive(true);
}

// ---- fingers

bool GuideMask::IsReady() const {
  constexpr double PAUSE = .4;
  return GameTime::UnscaledNow() - _startTime >= PAUSE;
}

bool GuideMask::Catches(glm::vec2 point) const {
  if (_touch == ETouch::Free) return false;
  return !(_touch == ETouch::Hole && IsReady() && _hole.Contains(object->ToWorld(point)));
}

// It does not feel a tap into an open hole, but it sees it: by now what lies there has had it.
void GuideMask::OnLateFrame() {
  const Pointer::Finger& finger = Pointer::Get();
  if (_touch != ETouch::Hole || !finger.wentUp || !IsReady()) return;
  const Camera* camera = Camera::Of(*object);
  if (glm::distance(finger.start, finger.at) >= Pointer::DRAG_START) {
    const bool scrolls = _hole.Size().x >= object->Size().x;  // somebody who may tap anything
    if (!scrolls && _hole.Contains(camera->ToWorld(finger.start))) Miss();
  } else if (_hole.Contains(camera->ToWorld(finger.at))) {
    accepted();
  }
}

void GuideMask::OnPointerClick(const PointerEvent& event) {
  if ((event.dragged && DragTarget) || !IsReady()) return;
  if (_touch == ETouch::Caught && _hole.Contains(event.world)) return accepted();
  Miss();
}
void GuideMask::Miss() {
  ++_missClickTimes;
  missed();
}

void GuideMask::OnBeginDrag(const PointerEvent& event) {
  if (DragTarget) Pointer::Send(DragTarget.Get(), PointerCall::BeginDrag, event);
}
void GuideMask::OnEndDrag(const PointerEvent& event) {
  if (DragTarget) Pointer::Send(DragTarget.Get(), PointerCall::EndDrag, event);
}

// ---- looks

void GuideMask::Draw(DrawContext& context) {
  if (_shade <= 0) return;
  static const Colour NIGHT = [] {
    Colour colour;
    ParseColour("night", colour);
    return colour;
  }();
  const auto quad = [&](glm::vec2 a, glm::vec2 b, glm::vec2 c, glm::vec2 d) {
    constexpr glm::vec2 INSIDE{1536, 1536};
    return context.Shape({{{a, INSIDE}, {b, INSIDE}, {c, INSIDE}, {d, INSIDE}}}, PLAIN_PAGE,
                         {.colour = NIGHT.WithAlpha(_shade)});
  };
  const auto box = [&](glm::vec2 min, glm::vec2 max) { quad(min, {max.x, min.y}, max, {min.x, max.y}); };
  const Rect all = context.Bounds();
  if (_hole.Size().x <= 0 || _hole.Size().x >= all.Size().x) return box(all.min, all.max);

  // The hole is a rounded rectangle whose rim goes from clear to dark.
  constexpr float MARGIN = 10, SOFT = 22, ROUND = 34;
  constexpr int PARTS = 6;  // of a corner
  const Rect hole{object->ToLocal(_hole.min) - MARGIN, object->ToLocal(_hole.max) + MARGIN};
  const Rect dark{hole.min - SOFT, hole.max + SOFT};
  const float round = std::min({ROUND, hole.Size().x / 2, hole.Size().y / 2});
  box(all.min, {all.max.x, dark.min.y});
  box({all.min.x, dark.max.y}, all.max);
  box({all.min.x, dark.min.y}, {dark.min.x, dark.max.y});
  box({dark.max.x, dark.min.y}, {all.max.x, dark.max.y});

  const Colour clear = context.Mix(NIGHT.WithAlpha(0));
  glm::vec2 lastIn{0, 0}, lastOut{0, 0};
  for (int i = 0; i <= 4 * (PARTS + 1); ++i) {
    const int corner = i / (PARTS + 1) % 4, part = i % (PARTS + 1);
    const float turn = 1.5707963f * (static_cast<float>(corner) + static_cast<float>(part) / PARTS);
    const glm::vec2 side{corner == 0 || corner == 3 ? 1 : 0, corner < 2 ? 1 : 0}, way{std::cos(turn), std::sin(turn)};
    const glm::vec2 middle = glm::mix(hole.min + round, hole.max - round, side);
    const glm::vec2 in = middle + way * round, out = middle + way * (round + SOFT);
    if (i > 0) {
      if (Quad* rim = quad(lastIn, lastOut, out, in)) rim->colours[0] = clear;
      if (part > 0) quad(lastOut, glm::mix(dark.min, dark.max, side), out, out);
    }
    lastIn = in, lastOut = out;
  }
}

EXPORT_CLASS(GuideMask)
