/*
 * Tells a click from a long press. Pointer down starts a timer; if it runs out, it clears _isClick
 * and calls hold, so that a click arriving afterwards does nothing.
 */
#include "services/panel/KVLongPressButton.h"

#include "engine/Button.h"
#include "engine/Pointer.h"

namespace Korvo {
void KVLongPressButton::OnCreated() { ClickAnim::AddTo(*object); }

void KVLongPressButton::OnPointerDown(const PointerEvent&) {
  _isClick = true;
  _held.End();
  Start(_held, Hold());
}
Task<> KVLongPressButton::Hold() {
  co_await Seconds(LONG);
  _isClick = false;
  PlayControlSound("click");
  hold();
}

void KVLongPressButton::OnPointerClick(const PointerEvent&) {
  if (!_isClick) return;
  PlayControlSound("click");
  click();
}
}  // namespace Korvo

using Korvo::KVLongPressButton;
EXPORT_CLASS(KVLongPressButton)
