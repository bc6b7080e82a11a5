#pragma once
#include "engine/Event.h"
#include "engine/Object.h"
#include "engine/Tween.h"

// Something to click. click="OnClickOk" in a template adds one to any element:
//
//   <Image name="btn_ok" bind="btnOk" sprite="common/button" click="OnClickOk" Button.sound="claim"/>
//
// It takes the whole rectangle of its object, also where nothing is drawn. While it is not interactable it is grey and
// does nothing, but still covers what lies behind it; switched off (SetEnabled), it is not there at all.
class Button final : public Component {
 public:
  ActionLink click;
  Signal<> clicked;  // what code adds; runs after `click`
  SoundName sound = "click";
  bool interactable = true;  // change it with SetInteractable
  float rest = 0;            // seconds after a click in which it takes no other
  float firstRest = 0;       // the same after it was shown
  FIELDS_OF(Component, click, sound, interactable, rest, firstRest)

  void SetInteractable(bool on);
  void Click();  // as if it were touched
  bool IsResting() const;

  void OnCreated() override;
  void OnEnabled() override;
  void OnPointerClick(const PointerEvent& event) override;
  bool Catches(glm::vec2 point) const override { return object->Covers(point); }

 private:
  double _restsUntil = 0;
};

// Plays the sound of a control. The game's sound player puts itself here.
void SetControlSound(std::function<void(std::string_view name)> play);
void PlayControlSound(std::string_view name);
// In place of the sound of what is clicked in this frame: coins must not ring for who could not pay.
void AnswerClick(std::string_view name);

// Shrinks its object while a finger holds it. Every button and toggle has one, unless it fills its parent as the dark
// behind a popup does; ClickAnim.enabled="false" keeps others still as well.
class ClickAnim final : public Component {
 public:
  FIELDS_OF(Component, _downScale, _downDuration, _upDuration)

  static void AddTo(Object& control);

  void OnDisabled() override { object->pressed = 1; }
  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override;

 private:
  void ScaleTo(float factor, float seconds);

  float _downScale = .9f, _downDuration = .2f, _upDuration = .15f;
  Tween _running;
};
