#pragma once
#include "engine/Image.h"
#include "engine/Text.h"
#include "engine/Toggle.h"

// One of a few pages, with its sign and its name. Whether it is chosen its Toggle knows.
class IconTab final : public Component {
 public:
  void Show(const std::string& icon, const std::string& name, bool isRed);
  // As one of a list: `choose` runs when the player touches it while another one is chosen.
  void Offer(const Life& owner, bool isChosen, std::function<void()> choose);

  std::vector<Bound<Image>> icons;  // chosen and not
  std::vector<Bound<Text>> names;
  Bound<Object> red;
  FIELDS_OF(Component, icons, names, red)
};
