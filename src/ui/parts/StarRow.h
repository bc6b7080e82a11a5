#pragma once
#include "engine/Image.h"

// How many of five stars a kind of towers has.
class StarRow final : public Component {
 public:
  void Show(int count);

  std::vector<Bound<Image>> stars;
  FIELDS_OF(Component, stars)
};
