#pragma once
#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/OrderedMap.h"
#include "engine/Text.h"
#include "ui/parts/TargetTags.h"

// A kind of enemies: its picture, how it comes, and whether it is a boss.
class MonsterItem final : public Component {
 public:
  void Refresh(int id, int number = 0);  // MonsterInfoCfg, and how many, if somebody counts them
  FIELDS_OF(Component, quality, icon, name, count, boss, type)

 private:
  Bound<Image> quality, icon;
  Bound<Text> name, count;
  Bound<Object> boss;
  Bound<TargetTags> type;
};

// Who comes out of a hole with the next wave. A tap on one of them tells more.
class MonsterPreviewPopup final : public Component {
 public:
  void Show(const OrderedMap<int, int>& kinds);  // MonsterInfoCfg, and how many
  void Hide() { object->SetActive(false); }
  FIELDS_OF(Component, root, previewItem)
  ACTIONS(&MonsterPreviewPopup::Hide)

 private:
  Bound<Object> root;
  Bound<MonsterItem> previewItem;
};
