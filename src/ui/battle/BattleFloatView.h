#pragma once
#include "engine/Image.h"
#include "engine/Text.h"

enum class EDamageType;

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
