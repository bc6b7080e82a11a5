/*
 * Shows or hides a cover and, if asked, hides it again after a wait; a new call ends the wait
 * before it, and the action runs just when its wait runs out.
 */
#include "services/actions/KVUIAdLoading.h"

namespace Korvo {
void KVUIAdLoading::OnCreated() {
  if (btnClose) btnClose->SetActive(false);
}

void KVUIAdLoading::ShowUI(bool isShow, bool isAutoClose, std::function<void()> action) {
  _action = std::move(action);
  _closing.End();
  if (btnClose) btnClose->SetActive(false);
  object->SetActive(isShow);
  if (!isShow)
    closed();
  else if (isAutoClose)
    Start(_closing, IECloseLoading());
}
// The game may stand still behind it, so these seconds are real ones.
Task<> KVUIAdLoading::IECloseLoading() {
  co_await UnscaledSeconds(patience);
  // Taken out first, since ShowUI puts an empty action in its place.
  const auto action = std::move(_action);
  ShowUI(false, false);
  if (action) action();
}

void KVUIAdLoading::ShowUI() {
  _closing.End();
  Start(life, IEAutoCloseLoading());
}
Task<> KVUIAdLoading::IEAutoCloseLoading() {
  co_await UnscaledSeconds(.5);
  ShowUI(false, false);
}
}  // namespace Korvo

using Korvo::KVUIAdLoading;
EXPORT_CLASS(KVUIAdLoading)
