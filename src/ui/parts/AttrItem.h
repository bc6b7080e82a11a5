#pragma once
#include "engine/Image.h"
#include "engine/Text.h"

struct AttributeCfg;

// One attribute, and what the next level adds to it.
class AttrItem final : public Component {
 public:
  void Show(const AttributeCfg& row, float now, float next);
  void Show(const AttributeCfg& row, std::string_view name, std::string_view value, std::string_view more);

  FIELDS_OF(Component, icon, textName, textValue)

 private:
  Bound<Image> icon;
  Bound<Text> textName, textValue;
};
