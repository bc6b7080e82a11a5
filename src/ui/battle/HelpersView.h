#pragma once
#include "engine/Image.h"

struct MonsterCfg;

// The towers that help against somebody: the first two that the player has. Hidden if he has none of them.
class HelpersView final : public Component {
 public:
  void Show(const MonsterCfg& monster);
  FIELDS_OF(Component, helperTemp)

 private:
  Bound<Image> helperTemp;
};
