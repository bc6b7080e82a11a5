#include "engine/Button.h"

#include "engine/Time.h"

namespace {
std::function<void(std::string_view)>& Player() {
  static auto& play = *new std::function<void(std::string_view)>;
  return play;
}
long answered = -1;  // the frame
}  // namespace
void SetControlSound(std::function<void(std::string_view)> play) { Player() = std::move(play); }
void PlayControlSound(std::string_view name) {
  if (Player() && !name.empty() && answered != GameTime::Frame()) Player()(name);
}
void AnswerClick(std::string_view name) {
  PlayControlSound(name);
  answered = GameTime::Frame();
}

template <>
const ClassInfo& ClassOf<ClickAnim>();

void Button::OnCreated() {
  object->PutFirst(this);  // who locks it against a second click must not catch the first one
  ClickAnim::AddTo(*object);
  if (!interactable) object->grey = 1;
}
void Button::OnEnabled() {
  if (firstRest > 0) _restsUntil = GameTime::UnscaledNow() + firstRest;
}
void Button::SetInteractable(bool on) {
  if (interactable == on) return;
  interactable = on;
  object->grey = on ? 0 : 1;
}
bool Button::IsResting() const { return GameTime::UnscaledNow() < _restsUntil; }
void Button::OnPointerClick(const PointerEvent&) {
  if (!interactable || IsResting()) return;
  _restsUntil = GameTime::UnscaledNow() + rest;
  Click();
}
void Button::Click() {
  click();
  clicked();
  PlayControlSound(sound);
}

void ClickAnim::AddTo(Object& control) {
  const bool fills = control.anchorMin.x != control.anchorMax.x && control.anchorMin.y != control.anchorMax.y;
  if (!fills && !control.Get<ClickAnim>()) control.Add<ClickAnim>();
}
void ClickAnim::ScaleTo(float factor, float seconds) {
  _running.Stop();
  _running = Tween::Value(active, object->pressed, factor, [this](float share) { object->pressed = share; });
  _running.For(seconds).Ease(EEase::Linear).Unscaled();
}
void ClickAnim::OnPointerDown(const PointerEvent&) {
  if (Button* button = object->Get<Button>(); !button || button->interactable) ScaleTo(_downScale, _downDuration);
}
void ClickAnim::OnPointerUp(const PointerEvent&) { ScaleTo(1, _upDuration); }

EXPORT_CLASS(Button)
EXPORT_CLASS(ClickAnim)
