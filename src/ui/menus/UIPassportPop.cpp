#include "config/Activities.h"
#include "engine/Button.h"
#include "engine/Clips.h"
#include "engine/Layout.h"
#include "engine/ScrollView.h"
#include "engine/ShowRows.h"
#include "engine/Tween.h"
#include "framework/TimerView.h"
#include "framework/UIExtension.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/BagModule.h"
#include "player/IAPManager.h"
#include "player/LevelModule.h"
#include "player/PassportModule.h"
#include "ui/parts/IconTab.h"
#include "ui/parts/RewardItemView.h"

// A reward beside a step. A touch claims what waits there on both sides.
class PassportRewardView final : public Component {
 public:
  // A lock that opens now does so after that time; below 0 it is simply gone.
  void Show(const RewardShow& reward, int step, ERewardStatus status, float after) {
    const bool isLocked = status == ERewardStatus::Invalid;
    item->Show(reward);
    item->SetTaken(status == ERewardStatus::HasGet);
    item->tapped = nullptr;
    if (status == ERewardStatus::CanGet) item->tapped = [step] { PassportModule::Instance().GetItemReward(step); };
    goLight->SetActive(status == ERewardStatus::CanGet);
    goMask->SetActive(isLocked);
    const bool opens = std::exchange(_isLocked, isLocked) && !isLocked && after >= 0;
    if (isLocked || after < 0) goLock->object->SetActive(isLocked);
    if (isLocked) goLock->Play("daiji");
    if (opens) Start(active, Open(after));
  }
  FIELDS_OF(Component, item, goLight, goLock, goMask)

 private:
  Task<> Open(float after) {
    co_await RewardsSeen();
    co_await UnscaledSeconds(after);
    goLock->Play("kai", false, false);
  }

  Bound<RewardItemView> item;
  Bound<Object> goLight, goMask;
  Bound<Clips> goLock;
  bool _isLocked = false;
};
EXPORT_CLASS(PassportRewardView)

// A step with the level or number of chips that leads there.
class PassportItemView final : public Component {
 public:
  void Show(int step, bool isNextReached, float after) {
    const PassportItemCfg& row = *PassportItemConfig::Get(step);
    const bool isReached = PassportModule::CheckItemIsUnlock(step);
    textCondition->SetText(Extend::ToShort(row.Condition));
    imgStep->SetSprite(isReached ? "common/step_ready" : "common/step_ahead");
    goUpValid->SetActive(isReached);
    goDownValid->SetActive(isNextReached);
    auto show = [step, after](const Bound<PassportRewardView>& temp, const std::vector<IntPair>& rewards, bool isFree) {
      const ERewardStatus status = PassportModule::Instance().GetItemRewardStatus(step, isFree);
      ShowRows(temp, ToRewardShow(rewards),
               [=](PassportRewardView& view, const RewardShow& reward) { view.Show(reward, step, status, after); });
    };
    show(rewardTempLeft, row.RewardFree.Pairs(), true);
    show(rewardTempRight, row.RewardSenior.Pairs(), false);
  }
  // The way that the player has come since he last claimed something.
  void Grow(float after) const {
    constexpr float HALF = .1f;
    const auto grow = [](Object* line, float after) {
      Tween::Stop(line);
      Tween::Scale(line, 1).From({1, 0}).For(HALF).After(after).Ease(EEase::Linear).Unscaled();
    };
    grow(goUpValid, after);
    grow(goDownValid, after + HALF);
    UIExtension::Swell(imgStep->object, {.25f, .25f}, .25f).After(after + HALF);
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
    constexpr float PAUSE = .1f;
    const std::vector<PassportItemView*> rows =
        ShowRows(itemTemp, steps, [&](PassportItemView& view, int step, int index) {
          view.Show(step, static_cast<std::size_t>(index) + 1 < reached,
                    isOther ? -1 : PAUSE * static_cast<float>(index));
        });
    if (!isOther || rows.empty()) return;
    Layout::Rebuild(listItem->object);
    listItem->ScrollTo(*rows[reached ? reached - 1 : 0]->object);
    float after = .2f;
    for (std::size_t i = 0; i < reached; ++i) {
      if (PassportModule::Instance().GetItemRewardStatus(steps[i], true) == ERewardStatus::HasGet) continue;
      rows[i]->Grow(after);
      after += 2 * PAUSE;
    }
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
