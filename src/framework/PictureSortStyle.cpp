#include "framework/PictureSortStyle.h"

void PictureSortStyle::Show(std::string_view styleName) {
  if (styleName.empty()) return;
  const Object* style = object->Find(styleName);
  CurrentStyle = style ? styleName : "";
  if (!style) return;
  for (const Object* place : style->Children())
    if (Object* picture = object->Parent()->Find(place->Name())) {
      picture->position = place->position;
      picture->scale = place->scale;
      picture->order = place->order;
    }
}

EXPORT_CLASS(PictureSortStyle)
