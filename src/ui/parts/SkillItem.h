#pragma once
#include "engine/Image.h"

// One of a hero's skills. A touch tells what it does.
class SkillItem final : public Component {
 public:
  // Those that a player sees of all that a hero has.
  static std::vector<int> SkillsOf(int hero);

  void SetHeroSkill(int skill, bool isUnlock);
  void OnClick();

  FIELDS_OF(Component, skillIcon, mask)
  ACTIONS(&SkillItem::OnClick)

 private:
  Bound<Image> skillIcon;
  Bound<Object> mask;
  int _skill = 0;
};
