#pragma once
#include "engine/Button.h"
#include "engine/Rect.h"
#include "engine/Renderer.h"

// Covers the screen while the tutorial asks for something: it dims all but a soft hole around that, and takes the taps
// that go elsewhere. Who keeps missing is offered to skip the lesson.
class GuideMask final : public Renderer {
 public:
  enum class ETouch {
    Free,    // it covers nothing
    None,    // every tap misses
    Hole,    // what lies in the hole feels the finger as ever
    Caught,  // a tap into the hole counts, but goes no further
  };
  // The hole, in the world of the interface.
  void ShowMask(const Rect& hole, ETouch touch, float darkness);
  void MoveHole(const Rect& hole) { _hole = hole; }

  Signal<> accepted, missed, skipped;
  Ref<Object> DragTarget;  // gets all drags, wherever they begin

  void OnSkip() { skipped(); }

  void OnFrame() override;
  void OnLateFrame() override;
  void OnPointerClick(const PointerEvent& event) override;
  void OnBeginDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;
  bool Catches(glm::vec2 point) const override;
  void Draw(DrawContext& context) override;

  FIELDS_OF(Component, skipButton)
  ACTIONS(&GuideMask::OnSkip)

 private:
  void Miss();
  bool IsReady() const;  // a moment has passed: nobody means what appears under his finger
  Bound<Object> skipButton;
  Rect _hole{{0, 0}, {0, 0}};
  ETouch _touch = ETouch::Free;
  float _shade = 0, _darkness = 0;  // now, and soon
  double _startTime = 0;
  int _missClickTimes = 0;
};
