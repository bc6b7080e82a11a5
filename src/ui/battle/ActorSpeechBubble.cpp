#include "ui/battle/ActorSpeechBubble.h"

#include "battle/core/BattleRoot.h"
#include "config/ConstValue.h"
#include "engine/Screen.h"
#include "engine/Text.h"
#include "engine/Time.h"
#include "engine/Tween.h"

void ActorSpeechBubble::Show(const ActorBase& actor, std::string_view message, float duration) {
  _actor = &actor;
  _showTime = GameTime::Now();
  _endTime = _showTime + duration;
  _isHiding = _isBelow = false;
  text->SetText(message);
  object->SetActive(true);
  object->SetWorldPosition(BattleRoot::ToInterface(actor.HeadPos()));
  _side = object->position.x > 0 ? -1 : 1;  // towards the middle
  Follow(actor);

  Tween::Stop(object);
  object->scale = {0, 0};
  Tween::Scale(object, 1).For(.2f).Ease(EEase::OutBack);
}

bool ActorSpeechBubble::IsBehind(const ActorSpeechBubble& other) const {
  constexpr float SAME = 5;
  const float above = object->position.y - other.object->position.y;
  return std::abs(above) < SAME ? _showTime < other._showTime : above > 0;
}

void ActorSpeechBubble::OnLateFrame() {
  const ActorBase* actor = _actor.Get();
  const bool speaks = actor && actor->IsAlive() && !actor->IsAway();
  if (speaks)
    Follow(*actor);
  else
    _actor = {};
  // Who falls or dives is still heard for a moment, where he was.
  const double end = speaks ? _endTime : std::min(_endTime, _showTime + ConstValue::SpeechMinDuration);
  if (!_isHiding && GameTime::Now() >= end) Hide();
}

// It moves along, but never beyond the edges, under the bars at the top or under the signs of who is new, at the right.
void ActorSpeechBubble::Follow(const ActorBase& actor) {
  constexpr float MARGIN = 16, BARS = 136, GAP = 24, ROUND = 44, BACK = 40;
  constexpr float SIGNS = 88, BELOW_SIGNS = 540;  // how wide they are, and where it begins to make way for them
  const glm::vec2 head = BattleRoot::ToInterface(actor.HeadPos()), room = Screen::Size() / 2.f, size = box->Size();
  object->SetWorldPosition(head);
  const float above = object->position.y + GAP + size.y - (room.y - BARS);
  _isBelow = above > (_isBelow ? -BACK : 0.f);  // who walks along the edge does not have it jump
  if (_isBelow) object->SetWorldPosition(BattleRoot::ToInterface(actor.WorldPos()));

  const float x = object->position.x, most = std::max(0.f, room.x - MARGIN - size.x / 2);
  const float aside = std::clamp(object->position.y - (room.y - BELOW_SIGNS), 0.f, SIGNS);
  const float right = std::max(-most, most - aside);
  const float middle = std::clamp(x + _side * size.x / 4, -most, right) - x, reach = std::max(0.f, size.x / 2 - ROUND);
  box->pivot = {.5f, _isBelow ? 1.f : 0.f};
  box->position = {middle, _isBelow ? -GAP : GAP};
  // The bubble has a shadow below.
  tail->position = {std::clamp(_side * 8, middle - reach, middle + reach), _isBelow ? -30 : 34};
  tail->scale = {-_side, _isBelow ? -1 : 1};
}

void ActorSpeechBubble::Hide() {
  _isHiding = true;
  Tween::Stop(object);
  Tween::Scale(object, 0).For(.1f).Ease(EEase::InBack).OnDone([this] { object->SetActive(false); });
}
EXPORT_CLASS(ActorSpeechBubble)
