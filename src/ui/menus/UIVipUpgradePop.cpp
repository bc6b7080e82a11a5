#include "config/Shop.h"
#include "engine/Text.h"
#include "framework/WindowBase.h"
#include "player/VIPModule.h"
#include "ui/parts/GrowthDetails.h"
#include "ui/parts/VipPrivilegeList.h"

class UIVipPop;

// The player's VIP level has risen, and this is what it brings.
class UIVipUpgradePop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    const VIPModule& vip = VIPModule::Instance();
    level->SetText(fmt::format("{}", vip.CurLevel()));
    const VIPCfg* row = VIPConfig::Get(vip.CurLevel());
    privileges->Refresh(vip.CurLevel());
    privileges->object->SetActive(row && !row->Privilege.empty());
    Start(shown, Shine());
  }
  void OnClickGoto() {
    OnClickClose();
    UIManager::OpenPop<UIVipPop>();
  }

  FIELDS_OF(WindowBase, crown, level, privileges)
  ACTIONS(&UIVipUpgradePop::OnClickGoto)

 private:
  Task<> Shine() {
    co_await Until([this] { return !IsTweening(); });
    Celebrate(crown);
  }

  Bound<Object> crown;
  Bound<Text> level;
  Bound<VipPrivilegeList> privileges;
};
EXPORT_CLASS(UIVipUpgradePop)
