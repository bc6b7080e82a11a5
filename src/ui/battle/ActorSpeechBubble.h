#pragma once
#include "battle/core/ActorBase.h"

class Text;

// What an actor says, beside his head and always whole on the screen.
class ActorSpeechBubble final : public Component {
 public:
  void Show(const ActorBase& actor, std::string_view message, float duration);  // in seconds of the game
  bool IsEnd() const { return !object->IsActiveSelf(); }
  bool IsBehind(const ActorSpeechBubble& other) const;  // higher up, or older at about the same height

  void OnLateFrame() override;
  FIELDS_OF(Component, box, tail, text)

 private:
  void Follow(const ActorBase& actor);
  void Hide();

  Bound<Object> box, tail;
  Bound<Text> text;
  Ref<const ActorBase> _actor;
  double _showTime = 0, _endTime = 0;
  float _side = 1;
  bool _isBelow = false, _isHiding = false;
};
