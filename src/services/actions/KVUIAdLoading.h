#pragma once
#include "engine/Event.h"
#include "engine/Object.h"
#include "engine/Task.h"

namespace Korvo {
// Covers the game while an ad is prepared, so that nobody touches it meanwhile. The phone may never say that the ad is
// there, so it goes by itself.
class KVUIAdLoading final : public Component {
 public:
  // Whatever is said replaces what was said before. The action follows if it goes by itself.
  void ShowUI(bool isShow, bool isAutoClose, std::function<void()> action = {});
  void ShowUI();  // the ad comes: in half a second it goes, even if it was shown again until then
  void OnClickClose() { ShowUI(false, false); }
  void OnCreated() override;

  Signal<> closed;

  float patience = 5;      // seconds until it goes by itself
  Maybe<Object> btnClose;  // hidden, unless somebody shows it
  FIELDS_OF(Component, patience, btnClose)
  ACTIONS(&KVUIAdLoading::OnClickClose)

 private:
  Task<> IECloseLoading();
  Task<> IEAutoCloseLoading();
  std::function<void()> _action;
  Life _closing;
};
}  // namespace Korvo
