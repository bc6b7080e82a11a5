#include "config/Activities.h"
#include "engine/ShowRows.h"
#include "engine/Tween.h"
#include "framework/TimeHelper.h"
#include "framework/TimerView.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/ActivityModule.h"
#include "player/RedManager.h"
#include "services/events/KVDEvent.h"
#include "ui/parts/LimitGiftView.h"

// The gift of one of the days.
class FirstRechargeGiftView final : public Component {
 public:
  void Show(int gift, int day, bool isCurrent) {
    const ERewardStatus status = ActivityModule::Instance().GetGiftStatus(gift);
    for (RewardItemView* reward : ShowRows(rewards, ToRewardShow(ActivityGiftConfig::Get(gift)->Reward.Pairs())))
      reward->SetTaken(status == ERewardStatus::HasGet);
    textStatus->SetText(status == ERewardStatus::HasGet   ? Util::GetLocalize("Claimed")
                        : status == ERewardStatus::CanGet ? Util::GetLocalize("CanClaim")
                                                          : Util::GetLocalize("after_day_get", day));
    goCurrent->SetActive(isCurrent);
  }
  FIELDS_OF(Component, goCurrent, textStatus, rewards)

 private:
  Bound<Object> goCurrent;
  Bound<Text> textStatus;
  Bound<RewardItemView> rewards;
};
EXPORT_CLASS(FirstRechargeGiftView)

// Three gifts, one a day: the first is bought, the others follow. Today's is larger, and the others make room.
class UIFirstRechargePop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::ActivityChange>([this] { Refresh(); });
    Refresh();
    DealCards();
    RedManager::Instance().SetRed(ERedType::FIRST_RECHARGE, false);
    if (SecondsLeft() <= 0 && ActivityModule::Instance().GetGiftStatus(_gift) != ERewardStatus::HasGet)
      Korvo::KVDEvent::Instance().onStoreShow("storeNode_other");
  }
  void OnClickBuy() {
    if (const double left = SecondsLeft(); left > 0)
      return Util::FloatTips("left_time_get", TimeHelper::SecondsToString(static_cast<float>(left)));
    if (ActivityModule::Instance().GetGiftStatus(_gift) == ERewardStatus::HasGet) return Util::FloatTips("Claimed");
    BuyGift(_gift);
    OnClickClose();
  }
  FIELDS_OF(WindowBase, giftViews, goLight, btnBuy, leftTimeView)
  ACTIONS(&UIFirstRechargePop::OnClickBuy)

 private:
  static constexpr float LARGE = 1.14f;

  // After a gift was taken, until the next one can be: a little longer than the day, which must have changed by then.
  static double SecondsLeft() {
    const std::int64_t next = ActivityModule::Instance().GetActivityData(ActivityModule::FIRST_RECHARGE).StartTime;
    const double left = static_cast<double>(next) - TimeHelper::GetTimeStamp();
    return left > 0 ? left + 3 : 0;
  }

  void Refresh() {
    constexpr float PLACES[3][3] = {{-200, 14, 214}, {-214, 0, 214}, {-214, -14, 200}};  // by today's gift
    const std::vector<int> gifts = ActivityModule::GetActivityGift(ActivityModule::FIRST_RECHARGE, true);
    if (gifts.size() != giftViews.size()) return Log::Error("there must be {0} gifts for the first days", 3);
    const int day = ActivityModule::Instance().GetActivityData(ActivityModule::FIRST_RECHARGE).Progress;
    const std::size_t today = day >= 1 && day <= 3 ? static_cast<std::size_t>(day) - 1 : 0;
    _gift = gifts[today];
    for (std::size_t i = 0; i < gifts.size(); ++i) {
      giftViews[i]->Show(gifts[i], static_cast<int>(i) + 1, i == today);
      giftViews[i]->object->position.x = PLACES[today][i];
      giftViews[i]->object->scale = glm::vec2(i == today ? LARGE : 1);
    }
    if (std::exchange(_today, today) != today)  // at midnight, before the player's eyes
      Tween::Scale(giftViews[today]->object, LARGE).From(1).For(.3f).Ease(EEase::OutBack).Unscaled();
    goLight->position.x = PLACES[today][today];

    const double left = SecondsLeft();
    const bool isTaken = ActivityModule::Instance().GetGiftStatus(_gift) == ERewardStatus::HasGet;
    const bool isFree = ActivityModule::PriceOf(_gift).type == EBuyType::Free;
    if (isTaken || isFree)
      btnBuy->ShowText(Util::GetLocalize(isTaken ? "Claimed" : "Draw_Down"), !isTaken && left <= 0);
    else
      ShowGiftPrice(*btnBuy, _gift);
    leftTimeView->Show(left, ETimerText::HMS,
                       {.format = Util::GetLocalize("left_time_get"), .done = [this] { Refresh(); }, .autoHide = true});
  }

  // Today's comes last, with its light.
  void DealCards() {
    float delay = 0;
    for (const bool isToday : {false, true})
      for (std::size_t i = 0; i < giftViews.size(); ++i) {
        if ((i == _today) != isToday) continue;
        Object* card = giftViews[i]->object;
        Tween::Stop(card);
        Tween::Scale(card, isToday ? LARGE : 1).From(0).For(.2f).After(delay += .1f).Ease(EEase::OutBack).Unscaled();
      }
    Tween::Stop(goLight);
    Tween::Scale(goLight, 1).From(0).For(.2f).After(delay).Ease(EEase::OutBack).Unscaled();
  }

  std::vector<Bound<FirstRechargeGiftView>> giftViews;
  Bound<Object> goLight;
  Bound<PriceButton> btnBuy;
  Bound<TimerView> leftTimeView;
  int _gift = 0;
  std::size_t _today = 0;
};
EXPORT_CLASS(UIFirstRechargePop)
