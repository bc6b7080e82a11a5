#include "config/Shop.h"
#include "engine/Clips.h"
#include "engine/ShowRows.h"
#include "engine/Time.h"
#include "framework/AudioManager.h"
#include "framework/WindowBase.h"
#include "player/BagModule.h"
#include "player/ShopModule.h"
#include "ui/parts/BoxRewardView.h"
#include "ui/parts/ConsumeProp.h"
#include "ui/parts/DrawButton.h"

// What ten or a hundred chests held, and the next ones. Arguments: the goods, and the rewards, which the player has.
class UIBoxResultPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::PropChange>([this] { Refresh(); });
    Refresh();
    _isAllSeen = _isHurried = false;
    Start(shown, Reveal());
  }
  // Who taps earlier sees the rest at once.
  void OnClickClose() override {
    if (_isAllSeen) return WindowBase::OnClickClose();
    _isHurried = true;
  }
  void OnClose() override {
    RewardItemView::FlyHomeAll(*object);
    WindowBase::OnClose();
  }

  FIELDS_OF(WindowBase, btnBuy10, btnBuy100, diamondProp, rewardTemp, puppetBox, puppetBlink)

 private:
  void Refresh() {
    enum { TEN = 2, HUNDRED };
    const GoodsCfg* row = GoodsConfig::Get(Arg<int>(0));
    btnBuy10->object->SetActive(row);
    btnBuy100->object->SetActive(row);
    if (!row) return;
    btnBuy10->Show(*row, TEN, true);
    btnBuy100->Show(*row, HUNDRED, false);
    const int prop = ShopModule::Instance().GetPrice(row->ID, HUNDRED).id;
    diamondProp->SetData(prop, BagModule::Instance().GetPropNum(prop));
  }

  // The chest drops, opens, and everything flies out of it to its place.
  Task<> Reveal() {
    const auto rewards = Arg<std::vector<RewardShow>>(1);
    const std::vector<BoxRewardView*> views = ShowRows(rewardTemp, rewards);
    for (const BoxRewardView* view : views) view->Hide();
    puppetBlink->SetActive(false);
    puppetBox->Play("down", false, false);
    co_await Pause(.75f);
    puppetBox->Play("open", false, false);
    co_await UnscaledSeconds(.25);
    puppetBlink->SetActive(true);
    constexpr std::size_t MANY = 10;
    for (const BoxRewardView* view : views) {
      AudioManager::PlayAudio(EAudio::ClaimReward);
      view->FlyFrom(*puppetBox->object);
      co_await Pause(views.size() > MANY ? .04f : .15f);
    }
    _isAllSeen = true;
  }
  detail::Wait Pause(float seconds) const {
    return Until(
        [this, end = GameTime::UnscaledNow() + seconds] { return _isHurried || GameTime::UnscaledNow() >= end; });
  }

  Bound<DrawButton> btnBuy10, btnBuy100;
  Bound<ConsumeProp> diamondProp;
  Bound<BoxRewardView> rewardTemp;
  Bound<Clips> puppetBox;
  Bound<Object> puppetBlink;
  bool _isAllSeen = false, _isHurried = false;
};
EXPORT_CLASS(UIBoxResultPop)
