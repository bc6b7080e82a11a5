#pragma once
#include <optional>
#include <span>
#include <vector>

#include "engine/Object.h"

// Fingers and the mouse, for the interface and for the colliders of the board alike.
//
// - A finger touches the topmost thing under it, by the order of drawing. Its press goes to the nearest object from
//   there upwards that has a callback for it (Component::OnPointerDown and so on), and to all components of that
//   object.
// - A control smaller than Camera::THUMB is touched beside it as well, as if it were that large, unless another small
//   one is under the finger or something lies above.
// - A click comes if the finger is lifted over the same object.
// - After DRAG_START the nearest object with drag callbacks takes the finger over. If that is another one than the
//   pressed object, the press is called off: a button in a list is not clicked by scrolling.
// - A release calls up, click, end of the drag, in this order.
// - What is hidden, switched off or destroyed hears nothing more of that finger.

struct PointerEvent {
  int finger = 0;
  glm::vec2 screen{0, 0};     // where it is, in units of the screen
  glm::vec2 start{0, 0};      // where it went down
  glm::vec2 world{0, 0};      // where it is in the world of the object that receives this
  Object* pressed = nullptr;  // took the press
  Object* over = nullptr;     // what lies under the finger now; the pressed object if its press was called off
  bool dragged = false;       // a click that ends a drag

  // In OnBeginDrag: leaves the drag to the next object above that takes one. If nobody wants it, it stays here.
  void PassOn() const { isPassedOn = true; }
  mutable bool isPassedOn = false;
};

class Pointer {
 public:
  static constexpr int FINGERS = 10;
  static constexpr float DRAG_START = 14;  // units of the screen

  struct Finger {
    int id = 0;
    bool isDown = false, wentDown = false, wentUp = false;  // the latter two: in this frame
    glm::vec2 at{0, 0}, start{0, 0}, before{0, 0};          // before: at the end of the last frame
  };

  // ---- input, in units of the screen. Finger 0 is the mouse as well.
  static void Press(int finger, glm::vec2 at);
  static void Move(int finger, glm::vec2 at);
  static void Release(int finger, glm::vec2 at);
  static void Cancel(int finger);  // it left the screen, or the system took it: nothing is clicked
  static void CancelAll();
  static void Wheel(float notches);

  // ---- questions
  static const Finger& Get(int finger = 0);
  static int Count();     // fingers on the screen
  static float Spread();  // how far the first two moved apart in this frame; the wheel counts as such
  static float WheelTurn();
  static Object* Under(glm::vec2 screen);
  static std::span<Object* const> AllUnder(glm::vec2 screen);  // topmost first, valid until the next question

  // The finger's press ends without a click; it may still drag.
  static void CallOff(int finger);
  // Hands an event to that object itself, whatever lies above it. False if it does not take such events.
  static bool Send(Object* object, PointerCall call, const PointerEvent& event);

  // ---- for scripts and tests
  // Where a finger must go to reach the object: its middle on the screen. Nothing if no camera shows it.
  static std::optional<glm::vec2> PlaceOf(const Object& object);
  // Presses and releases there. False if something else lies above it.
  static bool Tap(const Object& object);

  static void EndFrame();  // the frame loop only
  static void Clear();
};
