#include "engine/Pointer.h"

#include <glm/geometric.hpp>

#include "engine/Collider.h"
#include "engine/Renderer.h"

namespace {
// Who has the callback; all others of its object hear it too. Whoever was switched off in between is gone for good: a
// row of a list may already show something else.
class Target {
 public:
  Target(Component* component = nullptr)
      : _component(component), _active(component ? component->active.Now() : Life::Token{}) {}
  Object* Get() const { return _component && _active.Alive() ? _component->object : nullptr; }

 private:
  Ref<Component> _component;
  Life::Token _active;
};

struct Gesture : Pointer::Finger {
  Target press, click, drag;
  bool hasMoved = false, isDragging = false;
};
std::array<Gesture, Pointer::FINGERS> gestures;
float wheel = 0;

constexpr int DRAGS = BitOf(PointerCall::BeginDrag) | BitOf(PointerCall::Drag) | BitOf(PointerCall::EndDrag);

bool IsReachable(const Object* object) {
  if (!object->IsActive()) return false;
  for (; object; object = object->Parent())
    if (object->IsDestroyed()) return false;
  return true;
}

Component* FindOn(const Object& object, int calls) {
  for (const auto& c : object.Components())
    if (c->IsRunning() && (c->Class().pointerCalls & calls)) return c.get();
  return nullptr;
}
Target FindFrom(const Object* object, int calls) {
  for (; object; object = object->Parent())
    if (Component* found = FindOn(*object, calls)) return found;
  return {};
}

void Call(Component& component, PointerCall call, const PointerEvent& event) {
  switch (call) {
    case PointerCall::Down: return component.OnPointerDown(event);
    case PointerCall::Up: return component.OnPointerUp(event);
    case PointerCall::Click: return component.OnPointerClick(event);
    case PointerCall::BeginDrag: return component.OnBeginDrag(event);
    case PointerCall::Drag: return component.OnDrag(event);
    case PointerCall::EndDrag: return component.OnEndDrag(event);
  }
}

PointerEvent EventOf(const Gesture& g, Object* over) {
  return {.finger = g.id,
          .screen = g.at,
          .start = g.start,
          .pressed = g.press.Get(),
          .over = over,
          .dragged = g.isDragging};
}
bool Send(const Target& target, PointerCall call, const PointerEvent& event) {
  return target.Get() && Pointer::Send(target.Get(), call, event);
}

void CallOffPress(Gesture& g) {
  Target press = std::exchange(g.press, {});
  g.click = {};
  PointerEvent event = EventOf(g, press.Get());
  event.pressed = event.over;
  Send(press, PointerCall::Up, event);
}

void BeginDrag(Gesture& g) {
  PointerEvent event = EventOf(g, Pointer::Under(g.at));
  const Target nearest = g.drag;
  while (Object* taker = g.drag.Get()) {
    if (!IsReachable(taker)) return;
    event.isPassedOn = false;
    Pointer::Send(taker, PointerCall::BeginDrag, event);
    if (!event.isPassedOn) break;
    g.drag = FindFrom(taker->Parent(), DRAGS);
  }
  if (!g.drag.Get()) g.drag = nearest;
  g.isDragging = g.drag.Get();
  if (g.isDragging && g.press.Get() != g.drag.Get()) CallOffPress(g);
}
}  // namespace

bool Pointer::Send(Object* object, PointerCall call, const PointerEvent& event) {
  PointerEvent own = event;
  const Camera* camera = Camera::Of(*object);
  own.world = camera ? camera->ToWorld(event.screen) : event.screen;
  bool isTaken = false;
  for (std::size_t i = 0; i < object->Components().size() && IsReachable(object); ++i) {
    Component& component = *object->Components()[i];
    if (!component.IsRunning() || !(component.Class().pointerCalls & BitOf(call))) continue;
    Call(component, call, own);
    isTaken = true;
  }
  event.isPassedOn = own.isPassedOn;
  return isTaken;
}

// ---- input
void Pointer::Press(int finger, glm::vec2 at) {
  if (finger < 0 || finger >= FINGERS) return;
  Gesture& g = gestures[static_cast<std::size_t>(finger)];
  if (g.isDown) Cancel(finger);
  g = {{.id = finger, .isDown = true, .wentDown = true, .wentUp = g.wentUp, .at = at, .start = at, .before = at}};
  Object* over = Under(at);
  g.press = FindFrom(over, BitOf(PointerCall::Down) | BitOf(PointerCall::Up) | BitOf(PointerCall::Click));
  g.click = FindFrom(over, BitOf(PointerCall::Click));
  g.drag = FindFrom(over, DRAGS);
  ::Send(g.press, PointerCall::Down, EventOf(g, over));
}

void Pointer::Move(int finger, glm::vec2 at) {
  if (finger < 0 || finger >= FINGERS) return;
  Gesture& g = gestures[static_cast<std::size_t>(finger)];
  if (g.at == at) return;
  g.at = at;
  if (!g.isDown) return;
  if (!g.hasMoved && glm::distance(at, g.start) >= DRAG_START) {
    g.hasMoved = true;
    BeginDrag(g);
  }
  if (g.isDragging) ::Send(g.drag, PointerCall::Drag, EventOf(g, Under(at)));
}

void Pointer::Release(int finger, glm::vec2 at) {
  Move(finger, at);
  if (!Get(finger).isDown) return;
  Gesture& g = gestures[static_cast<std::size_t>(finger)];
  PointerEvent event = EventOf(g, Under(at));
  auto [press, click, drag] = std::tuple(g.press, g.click, g.isDragging ? g.drag : Target{});
  g.isDown = false, g.wentUp = true, g.isDragging = false;
  g.press = g.click = g.drag = {};
  ::Send(press, PointerCall::Up, event);
  if (click.Get() && FindFrom(event.over, BitOf(PointerCall::Click)).Get() == click.Get())
    ::Send(click, PointerCall::Click, event);
  ::Send(drag, PointerCall::EndDrag, event);
}

void Pointer::Cancel(int finger) {
  if (!Get(finger).isDown) return;
  Gesture& g = gestures[static_cast<std::size_t>(finger)];
  PointerEvent event = EventOf(g, g.press.Get());
  Target drag = g.isDragging ? g.drag : Target{};
  g.isDown = false, g.wentUp = true, g.isDragging = false;
  CallOffPress(g);
  g.drag = {};
  ::Send(drag, PointerCall::EndDrag, event);
}
void Pointer::CallOff(int finger) {
  if (Get(finger).isDown) CallOffPress(gestures[static_cast<std::size_t>(finger)]);
}
void Pointer::CancelAll() {
  for (int finger = 0; finger < FINGERS; ++finger) Cancel(finger);
}
void Pointer::Wheel(float notches) { wheel += notches; }

void Pointer::EndFrame() {
  wheel = 0;
  for (Gesture& g : gestures) {
    g.wentDown = g.wentUp = false;
    g.before = g.at;
  }
}

void Pointer::Clear() {
  gestures = {};
  wheel = 0;
}

// ---- questions
const Pointer::Finger& Pointer::Get(int finger) {
  static const Finger none;
  return finger < 0 || finger >= FINGERS ? none : gestures[static_cast<std::size_t>(finger)];
}
float Pointer::WheelTurn() { return wheel; }
int Pointer::Count() {
  return static_cast<int>(std::count_if(gestures.begin(), gestures.end(), [](const Gesture& g) { return g.isDown; }));
}
float Pointer::Spread() {
  constexpr float NOTCH = 40;
  const Finger* pair[2] = {};
  int count = 0;
  for (const Gesture& g : gestures)
    if (g.isDown && count < 2) pair[count++] = &g;
  if (count < 2) return wheel * NOTCH;
  return glm::distance(pair[0]->at, pair[1]->at) - glm::distance(pair[0]->before, pair[1]->before);
}

std::span<Object* const> Pointer::AllUnder(glm::vec2 screen) {
  static std::vector<Object*> hits;
  Camera::FindHits(screen, hits);
  return hits;
}
Object* Pointer::Under(glm::vec2 screen) {
  auto all = AllUnder(screen);
  return all.empty() ? nullptr : all.front();
}

// ---- for scripts and tests
std::optional<glm::vec2> Pointer::PlaceOf(const Object& object) {
  const Camera* camera = object.IsActive() ? Camera::Of(object) : nullptr;
  if (!camera) return {};
  if (const Collider* collider = object.Get<Collider>()) return camera->ToScreen(collider->World().at);
  return camera->ToScreen(object.Middle());
}

bool Pointer::Tap(const Object& object) {
  auto at = PlaceOf(object);
  Object* over = at ? Under(*at) : nullptr;
  if (!over || !(over->IsBelow(&object) || object.IsBelow(over))) return false;
  Press(0, *at);
  Release(0, *at);
  return true;
}
