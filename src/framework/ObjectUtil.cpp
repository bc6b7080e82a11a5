/*
 * Helpers that act on an object and often on its whole subtree: drawing order, effects, cloning,
 * searching and interface input. Those for subtrees go through ForAll, which visits the objects
 * themselves, or ForComponents, which gathers the components of one type. They keep no state of
 * their own, so what they change lives in the objects passed in. RePlayEffect and SetUISkeleton
 * are combinations of the smaller ones.
 */
#include "framework/ObjectUtil.h"

#include "config/Texts.h"
#include "engine/Button.h"
#include "engine/Clips.h"
#include "engine/Layout.h"
#include "engine/Line.h"
#include "engine/Particles.h"
#include "engine/Pointer.h"
#include "engine/Renderer.h"
#include "engine/ScrollView.h"
#include "framework/WindowBase.h"

namespace {
// Parent before children, hidden objects included, so `work` has to test for activity itself.
template <class F>
void ForAll(Object* object, const F& work) {
  work(*object);
  for (Object* child : object->Children()) ForAll(child, work);
}
template <class T, class F>
void ForComponents(Object* object, const F& work) {
  for (T* component : Util::GetAllComponents<T>(object)) work(*component);
}
}  // namespace

// ---- order and layers
void Util::SetRenderOrder(Object* object, int order, std::string_view sorting, std::string_view layer) {
  if (object->sorting < 0) object->sorting = SortingOf(sorting);  // or it would be drawn among its parent's things
  // Two passes, because the shift must be known before an order changes. With active orders 3 and
  // 5 and a wanted 10, the shift is 7 and they become 10 and 12; a hidden one at 1 is not counted
  // but still moves, to 8. If none is active, the shift is `order` itself.
  std::optional<int> lowest;
  ForAll(object, [&](const Object& each) {
    if (each.sorting >= 0 && each.IsActiveSelf()) lowest = std::min<int>(lowest.value_or(each.order), each.order);
  });
  const int shift = order - lowest.value_or(0);
  ForAll(object, [&](Object& each) {
    // Objects without a sorting of their own keep their order and also their layer.
    if (each.sorting < 0) return;
    each.order = static_cast<std::int16_t>(each.order + shift);
    each.sorting = SortingOf(sorting);
    each.layer = LayerOf(layer);
  });
}
void Util::SetUIOrder(Object* object, int order) { object->order = static_cast<std::int16_t>(order); }
void Util::SetUISkeleton(Object* object, int order) {
  SetRenderOrder(object, order);
  ForComponents<Clips>(object, [](Clips& clips) { clips.unscaled = true; });
}
void Util::SetLayer(Object* object, std::string_view name) { object->layer = LayerOf(name); }
void Util::ChangeLayerMask(Object* object, std::string_view name) {
  for (Object* child : object->Children()) ForAll(child, [&](Object& each) { each.layer = LayerOf(name); });
}

// ---- effects
void Util::SetParticleUnscale(Object* object, bool unscaled) {
  ForComponents<Particles>(object, [&](Particles& particles) { particles.unscaled = unscaled; });
}
void Util::ClearTrail(Object* object) {
  ForComponents<Trail>(object, [](Trail& trail) { trail.Clear(); });
}
void Util::RestartParticle(Object* object, bool unscaled) {
  SetParticleUnscale(object, unscaled);
  // Switching off and on leaves the object active, even if it was hidden before.
  object->SetActive(false);
  object->SetActive(true);
}
void Util::RestartSkeleton(Object* object, bool unscaled) {
  ForComponents<Clips>(object, [&](Clips& clips) {
    clips.unscaled = unscaled;
    // The name is copied first, so it does not depend on what Play changes in the Clips. Where no
    // clip is current, nothing is started.
    if (const std::string current(clips.Current()); !current.empty()) clips.Play(current, false, false);
  });
}
void Util::RePlayEffect(Object* object, bool unscaled) {
  RestartParticle(object, unscaled);
  RestartSkeleton(object, unscaled);
}

// ---- the tree
void Util::SetParent(Object* object, Object* parent) {
  object->SetParent(parent);
  // Reset after the move, so that the values count relative to the new parent.
  object->scale = {1, 1};
  object->position = {0, 0};
}
Object* Util::Clone(const Object* object, std::string name) {
  Object* copy = object->Clone();
  copy->SetName(std::move(name));
  copy->scale = {1, 1};
  copy->position = {0, 0};
  return copy;
}
// At most one row is made per call, so the index may not exceed the number of children: with 3 of
// them, 3 makes a fourth, but 4 would still be out of range. Callers count up from 0.
Object* Util::GetCloneTransform(int index, Object* parent, const Object* sample) {
  if (index >= std::ssize(parent->Children())) sample->Clone(parent);
  Object* row = parent->Children()[static_cast<std::size_t>(index)];
  row->SetActive(true);
  return row;
}
void Util::HideTransform(Object* object) {
  for (Object* child : object->Children()) child->SetActive(false);
}
void Util::DestroyChildren(Object* object) {
  for (Object* child : object->Children()) child->Destroy();
}
Object* Util::FindChild(Object* parent, std::string_view name, bool useDefault) {
  if (Object* child = parent->Find(name)) return child;
  for (Object* child : parent->Children())
    if (Object* found = FindChild(child, name)) return found;
  return useDefault ? parent : nullptr;
}

// ---- the interface
Tween Util::ShowPunchAnim(Object* object, float interval, float degrees) {
  // Shares of `degrees` that die away: for 10 they are -10, 10, -6.6, 6.6, -3.3, 3.3 and 0, in 0.6
  // seconds. Ending at 0 lets each round begin upright.
  const struct {
    float to, seconds;
  } SWINGS[] = {{-1, .05f}, {1, .1f}, {-.66f, .1f}, {.66f, .1f}, {-.33f, .1f}, {.33f, .1f}, {0, .05f}};
  Tween wobble = Tween::Sequence(object);
  for (const auto& [to, seconds] : SWINGS) wobble.Then(Tween::Rotate(object, to * degrees).For(seconds));
  return wobble.Pause(interval).Loop(-1);
}
Tween Util::ScrollToTarget(const Object* item, ScrollView* scroll, float seconds) {
  return scroll->ScrollTo(*item, seconds);
}
void Util::ForceRebuild(Object* rect) { Layout::Rebuild(rect); }
void Util::AddListener(Button* button, std::function<void()> action, EAudio sound) {
  const AudioCfg* row = AudioConfig::Get(static_cast<int>(sound));
  // A sound without a row in AudioConfig leaves the button with an empty clip name.
  button->sound = row ? std::string(row->res) : std::string();
  button->clicked.Set(button->life, [action = std::move(action)] {
    // Calling an empty std::function throws, hence the test. An empty action still takes the place
    // of the former one.
    if (action) action();
  });
}
bool Util::RectContainsPoint(const Object* rect, glm::vec2 screen) {
  return rect->Contains(UIManager::UICamera().ToWorld(screen));
}
std::string Util::GetFirstClickWindow(glm::vec2 screen) { return GetWindowNameFromTransform(Pointer::Under(screen)); }
std::string Util::GetWindowNameFromTransform(const Object* object) {
  // Nothing under the finger, or an object outside any window, gives an empty name.
  const WindowBase* window = object ? object->GetAbove<WindowBase>() : nullptr;
  return window ? window->WindowName() : "";
}
