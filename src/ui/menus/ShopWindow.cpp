#include "config/Shop.h"
#include "engine/Layout.h"
#include "engine/ScrollView.h"
#include "engine/Toggle.h"
#include "framework/UIExtension.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/RedManager.h"
#include "services/events/KVDEvent.h"
#include "ui/menus/ShopPanels.h"
#include "ui/parts/IconTab.h"

// The menu's first tab. Its pages stand in ShopTab.csv, each with some panels. Arguments: from which side it comes, and
// the EShopType that the player wants to see; both may be missing.
class ShopWindow final : public WindowBase {
 public:
  void OnInit() override {
    WindowBase::OnInit();
    for (std::size_t i = 0; i < tabs.size(); ++i)
      tabs[i]->changed.Add(life, [this, i](bool on) {
        if (on) ShowPage(i);
      });
  }

  void OnOpen() override {
    WindowBase::OnOpen();
    const auto renew = [this] { _isOld = true; };
    AddListener<EGameEvent::BuyShopGoods>(renew);
    AddListener<EGameEvent::RefreshDiscount>(renew);
    AddListener<EGameEvent::TimesChange>(renew);
    AddListener<EGameEvent::DayChange>(renew);
    AddListener<EGameEvent::NoAdChange>(renew);
    AddListener<EGameEvent::PropChange>(renew);
    AddListener<EGameEvent::RedUpdate>([this] { RefreshTabs(); });
    AddListener<EGameEvent::LanguageChange>([this] { RefreshTabs(); });
    RefreshTabs();
    const auto asked = static_cast<EShopType>(HasArg<int>(1) ? Arg<int>(1) : 0);
    const std::size_t page = PageOf(asked);
    tabs[page]->SetOn(true, false);
    ShowPage(page, asked);
    Tween::MoveY(awning, awning->position.y)
        .From(awning->position + glm::vec2{0, 20})
        .For(.5f)
        .Ease(EEase::OutBack)
        .Unscaled();
  }

  // Much may change in one frame, at midnight for instance.
  void OnFrame() override {
    if (!std::exchange(_isOld, false)) return;
    for (ShopPanelBase* panel : shopPanels)
      if (panel->object->IsActive()) panel->Refresh();
  }

  FIELDS_OF(WindowBase, scroll, shopPanels, tabs, awning)

 private:
  static std::span<const ShopTabCfg> Pages() { return ShopTabConfig::GetList(); }
  std::size_t PageOf(EShopType type) const {
    const auto found = std::ranges::find_if(
        Pages(), [type](const ShopTabCfg& page) { return std::ranges::count(page.ShopType, type) > 0; });
    const auto index = static_cast<std::size_t>(found - Pages().begin());
    return index < std::min(tabs.size(), Pages().size()) ? index : 0;
  }

  void ShowPage(std::size_t index, EShopType asked = EShopType::None) {
    if (index >= Pages().size()) return;
    const std::vector<EShopType>& types = Pages()[index].ShopType;
    const Object* wanted = nullptr;
    for (ShopPanelBase* panel : shopPanels) {
      const auto place = std::ranges::find(types, panel->type);
      panel->object->SetActive(place != types.end());
      if (place == types.end()) continue;
      panel->object->SetSiblingIndex(static_cast<int>(place - types.begin()));
      panel->Refresh();
      if (panel->type == asked && place != types.begin() && panel->object->IsActive()) wanted = panel->object;
      if (panel->type == EShopType::Diamond || panel->type == EShopType::MonthCard)
        Korvo::KVDEvent::Instance().onStoreShow("storeNode_store");
    }
    _isOld = false;
    Layout::Rebuild(scroll->object);
    scroll->SetNormalized({0, 1});
    if (wanted) scroll->ScrollTo(*wanted);
    Deal();
  }

  // The cards of a page come one after the other.
  void Deal() const {
    std::vector<Object*> cards;
    for (const ShopPanelBase* panel : shopPanels)
      if (panel->object->IsActive()) cards.insert(cards.end(), panel->Cards().begin(), panel->Cards().end());
    UIExtension::Deal(cards, .04f);
  }

  void RefreshTabs() const {
    for (std::size_t i = 0; i < std::min(tabs.size(), Pages().size()); ++i) {
      const bool isRed = std::ranges::any_of(Pages()[i].ShopType, [](EShopType type) {
        return RedManager::Instance().GetRed(ERedType::SHOP + static_cast<int>(type));
      });
      const IconTab& tab = *tabs[i]->object->Get<IconTab>();
      for (Text* name : tab.names) name->SetText(Util::GetLocalize(Pages()[i].TabTitle));
      tab.red->SetActive(isRed);
    }
  }

  Bound<ScrollView> scroll;
  std::vector<Bound<ShopPanelBase>> shopPanels;
  std::vector<Bound<Toggle>> tabs;
  Bound<Object> awning;
  bool _isOld = false;  // something changed that the page shows
};
EXPORT_CLASS(ShopWindow)
