#include "config/Shop.h"
#include "engine/Button.h"
#include "engine/Clips.h"
#include "engine/ProgressBar.h"
#include "engine/ScrollView.h"
#include "engine/ShowRows.h"
#include "engine/Tween.h"
#include "framework/UIExtension.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/VIPModule.h"
#include "ui/menus/VipRewardPack.h"
#include "ui/parts/MainTab.h"
#include "ui/parts/RedTipsView.h"
#include "ui/parts/VipPrivilegeList.h"

class UIVipInfoPop;

// A VIP level on the way to the fire: behind, here, ahead.
class VipLevelListItem final : public Component {
 public:
  void Setup(int level, bool isSelected) {
    const int current = VIPModule::Instance().CurLevel();
    ground->SetSprite(level < current    ? "common/step_done"
                      : level == current ? "common/step_ready"
                                         : "common/step_ahead");
    num->SetText(fmt::format("{}", level));
    num->object->alpha = level > current ? .45f : 1;
    lock->SetActive(level > current);
    frame->SetActive(isSelected);
    redView->Show(ERedType::VIP_LEVEL_0 + level);
  }
  FIELDS_OF(Component, ground, num, lock, frame, redView)

 private:
  Bound<Image> ground;
  Bound<Text> num;
  Bound<Object> lock, frame;
  Bound<RedTipsView> redView;
};
EXPORT_CLASS(VipLevelListItem)

// How close to the fire the player sits, and what each level brings.
class UIVipPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::VIPDataChanged>([this] {
      Refresh();
      OnLevelSelected(_selected);
    });
    AddListener<EGameEvent::DayChange>([this] { OnLevelSelected(_selected); });
    Refresh();
    OnLevelSelected(std::max(1, VIPModule::Instance().CurLevel()));  // who has none sees what the first brings
    if (const auto at = static_cast<std::size_t>(_selected); at < _items.size()) {
      levelList->ScrollTo(*_items[at]->object);
      UIExtension::Swell(_items[at]->object, {.2f, .2f}, .35f).After(.25f);
    }
    const int level = VIPModule::Instance().CurLevel();
    if (std::exchange(_seen, level) < level) crown->Play("animation", false, false);  // it drops onto his chair
  }

  void ShowInfo() { UIManager::OpenPop<UIVipInfoPop>(); }
  void JumpToShop() {
    UIManager::CloseAllByLayer(EWindowLayer::Popup);
    GlobalEvent::DispatchEvent<EGameEvent::MainTab>(EMainTab::Shop, static_cast<int>(EShopType::Diamond));
  }

  FIELDS_OF(WindowBase, levelText, progressDesc, progressBarText, levelTitle, progressBar, levelList, levelTemp,
            privilegeList, onceRewardPack, dailyRewardPack, crown)
  ACTIONS(&UIVipPop::ShowInfo, &UIVipPop::JumpToShop)

 private:
  void Refresh() {
    const VIPModule& vip = VIPModule::Instance();
    const int level = vip.CurLevel(), needed = vip.GetNextLevelExp();
    const int gained = vip.CurrentExp() - vip.GetCurLevelTotalExp();
    const bool isHighest = level >= vip.MaxLevel();
    levelText->SetText(fmt::format("VIP {}", level));
    progressDesc->SetText(isHighest ? Util::GetLocalize("VIP_Desc_Max")
                                    : Util::GetLocalize("VIP_Desc", needed - gained, level + 1));
    progressBarText->SetText(isHighest ? "MAX" : fmt::format("{}/{}", gained, needed));
    progressBar->SetValue(isHighest ? 1 : static_cast<float>(gained) / static_cast<float>(std::max(needed, 1)));
  }

  void OnLevelSelected(int level) {
    _selected = level;
    _items = ShowRows(levelTemp, VIPConfig::GetList(), [this](VipLevelListItem& item, const VIPCfg& row) {
      item.Setup(row.Level, row.Level == _selected);
      item.object->Get<Button>()->clicked.Set(shown, [this, chosen = row.Level] { OnLevelSelected(chosen); });
    });
    levelTitle->SetText(Util::GetLocalize("VIP_Privilege", level));
    privilegeList->Refresh(level);
    onceRewardPack->Setup(level, false);
    dailyRewardPack->Setup(level, true);
    VIPModule::Instance().OnLevelSelected(level);
  }

  int _selected = 0, _seen = 0;
  Bound<Clips> crown;
  std::vector<VipLevelListItem*> _items;
  Bound<Text> levelText, progressDesc, progressBarText, levelTitle;
  Bound<ProgressBar> progressBar;
  Bound<ScrollView> levelList;
  Bound<VipLevelListItem> levelTemp;
  Bound<VipPrivilegeList> privilegeList;
  Bound<VipRewardPack> onceRewardPack, dailyRewardPack;
};
EXPORT_CLASS(UIVipPop)
