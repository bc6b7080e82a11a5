#pragma once
#include "engine/Object.h"

// Puts the pictures beside it into one of several arrangements. Each is a child with an empty object for every picture
// that it moves, of the same name:
//
//   <Image name="gems" .../> <Image name="hero" .../>
//   <PictureSortStyle CurrentStyle="day_1">
//     <Node name="day_1"> <Node name="gems" pos="-90 0"/> <Node name="hero" pos="90 0" scale="1.2" order="1"/> </Node>
class PictureSortStyle final : public Component {
 public:
  std::string CurrentStyle;
  FIELDS_OF(Component, CurrentStyle)

  void Show(std::string_view styleName);  // one that there is not changes nothing
  void OnEnabled() override { Show(std::string(CurrentStyle)); }
};
