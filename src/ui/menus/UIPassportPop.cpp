#include "config/Activities.h"
#include "engine/Button.h"
#include "engine/Layout.h"
#include "engine/ScrollView.h"
#include "engine/ShowRows.h"
#include "framework/TimerView.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/BagModule.h"
#include "player/IAPManager.h"
#include "player/LevelModule.h"
#include "player/PassportModule.h"
#include "ui/menus/IconTab.h"
#include "ui/menus/RewardItemView.h"

// A reward beside a step. A touch claims what waits there on both sides.
class PassportRewardView final : public Component {
 public:
  void Show(const RewardShow& reward, int step, ERewardStatus status) {
    item->Show(reward);
    item->tapped = nullptr;
    if (status == ERewardStatus::CanGet) item->tapped = [step] { PassportModule::Instance().GetItemReward(step); };
    goLight->SetActive(status == ERewardStatus::CanGet);
    goLock->SetActive(status == ERewardStatus::Invalid);
    goMask->SetActive(status != ERewardStatus::CanGet);
    goGet->SetActive(status == ERewardStatus::HasGet);
  }
  FIELDS_OF(Component, item, goLight, goLock, goMask, goGet)

 private:
  Bound<RewardItemView> item;
  Bound<Object> goLight, goLock, goMask, goGet;
};
EXPORT_CLASS(PassportRewardView)

// A step with the level or number of chips that leads there.
class PassportItemView final : public Component {
 public:
  void Show(int step, bool isNextReached) {
    const PassportItemCfg& row = *PassportItemConfig::Get(step);
    const bool isReached = PassportModule::CheckItemIsUnlock(step);
    textCondition->SetText(Extend::ToShort(row.Condition));
    imgStep->SetSprite(isReached ? "common/step_ready" : "common/step_ahead");
    goUpValid->SetActive(isReached);
    goDownValid->SetActive(isNextReached);
    auto show = [step](const Bound<PassportRewardView>& temp, const std::vector<IntPair>& rewards, bool isFree) {
      const ERewardStatus status = PassportModule::Instance().GetItemRewardStatus(step, isFree);
      ShowRows(temp, ToRewardShow(rewards),
               [=](PassportRewardView& view, const RewardShow& reward) { view.Show(reward, step, status); });
    };
    show(rewardTempLeft, row.RewardFree.Pairs(), true);
    show(rewardTempRight, row.RewardSenior.Pairs(), false);
  }
  FIELDS_OF(Component, textCondition, imgStep, goUpValid, goDownValid, rewardTempLeft, rewardTempRight)

 private:
  Bound<Text> textCondition;
  Bound<Image> imgStep;
  Bound<Object> goUpValid, goDownValid;
  Bound<PassportRewardView> rewardTempLeft, rewardTempRight;
};
EXPORT_CLASS(PassportItemView)

// The seasons that run now, a page each. What a step holds on the left is for everybody, on the right for who has the
// pass.
class UIPassportPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::PassportChange>([this] { Refresh(); });
    _type = 0;
    Refresh();
  }
  void OnClickBuy() { PassportModule::Instance().BuyPassport(_type); }
  void OnClickOneKey() { PassportModule::Instance().GetAllReward(_type); }

  FIELDS_OF(WindowBase, togTemp, textTitle, textDesc, imgBanner, timerView, listItem, itemTemp, goLock, imgProgress,
            textProgress, rewardTemp, goBuy, textPrice, textDiscount, btnOneKey)
  ACTIONS(&UIPassportPop::OnClickBuy, &UIPassportPop::OnClickOneKey)

 private:
  void Refresh() {
    const std::vector<int> open = PassportModule::Instance().GetOpenPassportList();
    const bool isOther = !std::count(open.begin(), open.end(), _type);
    if (isOther) _type = open.empty() ? 0 : open.front();
    ShowRows(togTemp, open, [this](IconTab& tab, int type) {
      const PassportCfg& row = *PassportConfig::Get(type);
      tab.Show(FullName(row.Icon), Util::GetLocalize(row.Name), PassportModule::Instance().CheckPassportRed(type));
      tab.Offer(shown, type == _type, [this, type] {
        _type = type;
        ShowSeason(true);
      });
    });
    ShowSeason(isOther);
  }

  void ShowSeason(bool isOther) {
    const PassportCfg* row = PassportConfig::Get(_type);
    if (!row) return OnClickClose();
    PassportModule& pass = PassportModule::Instance();
    const bool isBought = pass.GetPassportData(_type).IsBuySenior;
    textTitle->SetText(Util::GetLocalize(row->Name));
    textDesc->SetText(Util::GetLocalize(row->Desc));
    imgBanner->SetSprite(row->Banner);
    timerView->Show(pass.SecondsLeft(_type), ETimerText::DHM);
    imgProgress->SetSprite(row->Icon);
    textProgress->SetText(Extend::ToShort(PassportModule::ProgressOf(*row)));
    goLock->SetActive(!isBought);

    goBuy->SetActive(!isBought);
    textPrice->SetText(IAPManager::GetPrice(row->IAP));
    textDiscount->SetText(fmt::format("{}%", row->Discount));
    btnOneKey->object->SetActive(isBought);
    btnOneKey->SetInteractable(pass.CheckPassportRed(_type));
    for (RewardItemView* reward : ShowRows(rewardTemp, ToRewardShow(row->Reward.Pairs()))) reward->SetTaken(isBought);
    ShowSteps(isOther);
  }

  // Another season begins at the step that the player has reached.
  void ShowSteps(bool isOther) {
    const std::vector<int> steps = PassportModule::GetPassportItemList(_type);
    std::size_t reached = 0;
    while (reached < steps.size() && PassportModule::CheckItemIsUnlock(steps[reached])) ++reached;
    const std::vector<PassportItemView*> rows =
        ShowRows(itemTemp, steps, [&](PassportItemView& view, int step, int index) {
          view.Show(step, static_cast<std::size_t>(index) + 1 < reached);
        });
    if (!isOther || rows.empty()) return;
    Layout::Rebuild(listItem->object);
    listItem->ScrollTo(*rows[reached ? reached - 1 : 0]->object);
  }

  Bound<IconTab> togTemp;
  Bound<Text> textTitle, textDesc, textProgress, textPrice, textDiscount;
  Bound<Image> imgBanner, imgProgress;
  Bound<TimerView> timerView;
  Bound<ScrollView> listItem;
  Bound<PassportItemView> itemTemp;
  Bound<RewardItemView> rewardTemp;
  Bound<Object> goLock, goBuy;
  Bound<Button> btnOneKey;
  int _type = 0;
};
EXPORT_CLASS(UIPassportPop)
