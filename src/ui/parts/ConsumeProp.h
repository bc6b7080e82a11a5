#pragma once
#include "engine/Image.h"
#include "engine/Text.h"

// How much of a prop the player has, apart from what is still on its way to here. A touch leads to where there is more.
class ConsumeProp final : public Component {
 public:
  void SetData(int propId, double number);
  void Await(double gain, float seconds);  // it is in `number`, and seen to come: then the number counts up
  void OnClickAdd();

  FIELDS_OF(Component, Icon, Num)
  ACTIONS(&ConsumeProp::OnClickAdd)

 private:
  Bound<Image> Icon;
  Bound<Text> Num;
  double Seen() const { return std::max(0., _number - _coming); }
  void CountFrom(double before);

  int _propId = 0;
  double _number = 0, _coming = 0;
};
