#include "config/Shop.h"
#include "engine/ShowRows.h"
#include "engine/Template.h"
#include "engine/Text.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/VIPModule.h"

class UIVipPop;

// The player's VIP level has risen, and this is what it brings.
class UIVipUpgradePop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    const VIPModule& vip = VIPModule::Instance();
    level->SetText(fmt::format("{}", vip.CurLevel()));
    const VIPCfg* row = VIPConfig::Get(vip.CurLevel());
    ShowRows(privilegeTemp, row ? std::vector<int>(row->Privilege.begin(), row->Privilege.end()) : std::vector<int>(),
             [](Text& line, int id) {
               if (const VipPrivilegeCfg* privilege = VipPrivilegeConfig::Get(id)) line.SetText(TextOf(*privilege));
             });
    privileges->SetActive(row && !row->Privilege.empty());
    btnGoto->SetActive(HasTemplate("UIVipPop"));
  }
  void OnClickGoto() {
    OnClickClose();
    UIManager::OpenPop<UIVipPop>();
  }

  FIELDS_OF(WindowBase, level, privileges, privilegeTemp, btnGoto)
  ACTIONS(&UIVipUpgradePop::OnClickGoto)

 private:
  // "6% more Coins": a share unless it divides by 1.
  static std::string TextOf(const VipPrivilegeCfg& row) {
    constexpr std::string_view GAIN = "086E3C";
    const double value = double(row.Value) / std::max(row.Divide, 1) * (row.Divide == 1 ? 1 : 100);
    return Util::GetLocalize(row.Desc, GAIN, value);
  }

  Bound<Text> level, privilegeTemp;
  Bound<Object> privileges, btnGoto;
};
EXPORT_CLASS(UIVipUpgradePop)
