#pragma once
#include "engine/Image.h"
#include "engine/Text.h"

enum class EDamageType;

// A damage number in the pictures of its digits, coloured by what it did; a miss is a word. Valid until the next call:
// there are hundreds of them a second.
std::string_view TransformDamage(std::string_view content, EDamageType type);

// What a hit or a cure was worth: jumps aside and is gone. It does not wait for a paused game.
class BattleFloatView final : public Component {
 public:
  void Show(std::string_view content, EDamageType type, glm::vec2 pos);  // world position in the interface
  bool IsEnd() const { return !object->IsActiveSelf(); }

  void OnCreated() override { txtNum->text.reserve(200); }  // for the pictures of any number
  void OnFrame() override;
  FIELDS_OF(Component, txtNum, secKill)

 private:
  Bound<Text> txtNum;
  Bound<Image> secKill;
  glm::vec2 _path[3];  // start, control, end
  float _life = 0, _animTime = 0;
};
