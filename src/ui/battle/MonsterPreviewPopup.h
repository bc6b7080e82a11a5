#pragma once
#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/Text.h"
#include "ui/menus/TargetTags.h"

// A kind of enemies: its picture, how it comes, and whether it is a boss.
class MonsterItem final : public Component {
 public:
  void Refresh(int id);  // MonsterInfoCfg
  FIELDS_OF(Component, quality, icon, name, boss, type)

 private:
  Bound<Image> quality, icon;
  Bound<Text> name;
  Bound<Object> boss;
  Bound<TargetTags> type;
};

// Who comes out of a hole with the next wave. A tap on one of them tells more.
class MonsterPreviewPopup final : public Component {
 public:
  void Show(const std::vector<int>& kinds);  // MonsterInfoCfg
  void Hide() { object->SetActive(false); }
  FIELDS_OF(Component, root, previewItem)
  ACTIONS(&MonsterPreviewPopup::Hide)

 private:
  Bound<Object> root;
  Bound<MonsterItem> previewItem;
};
