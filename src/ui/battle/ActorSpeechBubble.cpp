#include "ui/battle/ActorSpeechBubble.h"

#include "battle/core/BattleRoot.h"
#include "config/ConstValue.h"
#include "engine/Screen.h"
#include "engine/Text.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "framework/UIManager.h"

void ActorSpeechBubble::Show(const ActorBase& actor, std::string_view message, float duration) {
  _actor = &actor;
  _showTime = GameTime::Now();
  _endTime = _showTime + duration;
  _isHiding = _isBelow = false;
  text->SetText(message);
  object->SetActive(true);
  object->SetSiblingIndex(std::numeric_limits<int>::max());
  Follow(actor);

  constexpr float SIDE = 130, TOP = 236;  // from the middle, and from the upper edge of the screen
  const float x = object->position.x;
  const bool isLeft = x > SIDE || (x > -SIDE && actor.object->scale.x < 0);
  _isBelow = object->position.y > Screen::Size().y / 2 - TOP;
  const float side = isLeft ? -1 : 1;
  box->pivot = {isLeft ? .85f : .15f, _isBelow ? 1.f : 0.f};
  box->position = {0, _isBelow ? -24 : 24};
  tail->position = {side * 8, _isBelow ? -30 : 34};  // the bubble has a shadow below
  tail->scale = {-side, _isBelow ? -1 : 1};
  Follow(actor);

  Tween::Stop(object);
  object->scale = {0, 0};
  Tween::Scale(object, 1).For(.2f).Ease(EEase::OutBack);
}

void ActorSpeechBubble::OnLateFrame() {
  const ActorBase* actor = _actor.Get();
  const bool speaks = actor && actor->IsAlive();
  if (speaks) Follow(*actor);
  // Who falls is still heard for a moment.
  const double end = speaks ? _endTime : std::min(_endTime, _showTime + ConstValue::SpeechMinDuration);
  if (!_isHiding && GameTime::Now() >= end) Hide();
}

void ActorSpeechBubble::Follow(const ActorBase& actor) {
  object->SetWorldPosition(BattleRoot::ToInterface(_isBelow ? actor.WorldPos() : actor.HeadPos()));
}

void ActorSpeechBubble::Hide() {
  _isHiding = true;
  Tween::Stop(object);
  Tween::Scale(object, 0).For(.1f).Ease(EEase::InBack).OnDone([this] { object->SetActive(false); });
}
EXPORT_CLASS(ActorSpeechBubble)
