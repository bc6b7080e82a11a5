/*
 * Shows or hides the dot by what RedManager says of its type, on being enabled, on each RedUpdate
 * and on Show.
 */
#include "ui/parts/RedTipsView.h"

#include "framework/GameEvents.h"

RedTipsView::RedTipsView() {
  sprite = "common/red_dot";
  touch = false;
}

void RedTipsView::OnEnabled() {
  GlobalEvent::AddEvent<EGameEvent::RedUpdate>(active, [this] { UpdateRed(); });
  UpdateRed();
}

bool RedTipsView::Show(ERedType type) {
  redType = type;
  return UpdateRed();
}

bool RedTipsView::UpdateRed() {
  const RedManager& reds = RedManager::Instance();
  const bool isRed =
      redType != ERedType::None && (isDailyCheck ? reds.GetDailyCheckRed(redType) : reds.GetRed(redType));
  // Hidden by alpha, the object stays active, and with it the subscription tied to `active`.
  object->alpha = isRed ? 1 : 0;
  return isRed;
}
EXPORT_CLASS(RedTipsView)
