#include "framework/FloatNumber.h"

void FloatNumber::Show(std::string_view num, std::string_view icon) {
  txtChange->SetText(num);
  imgIcon->object->SetActive(!icon.empty());
  if (!icon.empty()) imgIcon->SetSprite(icon);
}
EXPORT_CLASS(FloatNumber)
