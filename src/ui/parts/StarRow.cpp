/*
 * Lights the first `count` stars and turns the others off.
 */
#include "ui/parts/StarRow.h"

void StarRow::Show(int count) {
  for (std::size_t i = 0; i < stars.size(); ++i)
    stars[i]->SetSprite(static_cast<int>(i) < count ? "common/star" : "common/star_off");
}
EXPORT_CLASS(StarRow)
