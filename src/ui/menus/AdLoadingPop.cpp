#include "config/ConstValue.h"
#include "framework/WindowBase.h"
#include "services/actions/KVUIAdLoading.h"

// Holds what keeps fingers off while an ad is on its way, and is open as long as that is shown.
class AdLoadingPop final : public WindowBase {
 public:
  void OnInit() override {
    loading->patience = ConstValue::AdMaskTime;
    loading->closed.Add(life, [this] { UIManager::CloseWindow(WindowName()); });
  }
  void OnOpen() override {
    WindowBase::OnOpen();
    loading->ShowUI(true, true);
  }
  Bound<Korvo::KVUIAdLoading> loading;
  FIELDS_OF(WindowBase, loading)
};
EXPORT_CLASS(AdLoadingPop)
