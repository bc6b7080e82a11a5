#pragma once
#include "engine/Image.h"
#include "engine/Text.h"

// How much of a prop the player has. A touch leads to where there is more of it.
class ConsumeProp final : public Component {
 public:
  void SetData(int propId, double number);
  void OnClickAdd();

  FIELDS_OF(Component, Icon, Num)
  ACTIONS(&ConsumeProp::OnClickAdd)

 private:
  Bound<Image> Icon;
  Bound<Text> Num;
  int _propId = 0;
};
