#include "config/Activities.h"
#include "engine/Button.h"
#include "engine/ShowRows.h"
#include "engine/Text.h"
#include "framework/UIExtension.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/ActivityManager.h"
#include "player/Popups.h"
#include "player/SignModule.h"
#include "player/TimesModule.h"
#include "ui/parts/RewardItemView.h"

// One of the seven days: signed, today's, or ahead. Only the last one shows all that it brings; a touch tells the rest.
class SignDayView final : public Component {
 public:
  void Show(const SevenDaySignCfg& row) {
    _row = &row;
    const SignModule& sign = SignModule::Instance();
    const bool isSigned = sign.IsSigned(row.ID), isLast = row.ID == SevenDaySignConfig::GetList().back().ID;
    DayText->SetText(Util::GetLocalize(row.Name));
    Claimed->SetActive(isSigned);
    CurrImg->SetActive(!isSigned && sign.SevenDaySignNum() == row.ID);
    std::vector<RewardShow> shown = ToRewardShow(row.PropType, row.PropNum);
    if (!isLast && shown.size() > 1) shown.resize(1);
    for (RewardItemView* reward : ShowRows(RewardItemBase, shown)) {
      reward->SetTaken(isSigned);
      reward->tapped = [this] { OnClick(); };
    }
  }
  void OnClick() {
    UIManager::OpenPop<UITipsPop>(
        TipsData{.Title = Util::GetLocalize(_row->Name), .ListReward = ToRewardShow(_row->PropType, _row->PropNum)},
        object->WorldPosition());
  }

  FIELDS_OF(Component, DayText, CurrImg, Claimed, RewardItemBase)
  ACTIONS(&SignDayView::OnClick)

 private:
  const SevenDaySignCfg* _row = nullptr;
  Bound<Text> DayText;
  Bound<Object> CurrImg, Claimed;
  Bound<RewardItemView> RewardItemBase;
};
EXPORT_CLASS(SignDayView)

// Seven days in a row, and something for each of them: as it is, or doubled for an ad.
class UISevenDaySignPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::SevenDaySign>([this] { Refresh(); });
    AddListener<EGameEvent::DayChange>([this] { Refresh(); });
    AddListener<EGameEvent::TimesChange>([this] { SetShowBtn(); });
    AddListener<EGameEvent::ActivityChange>([this] { PlaceBesideGift(); });
    Refresh();
    UIExtension::Deal(_days, .05f);
    PlaceBesideGift();
  }
  void OnClose() override {
    WindowBase::OnClose();
    ActivityManager::CloseDownGift();
  }
  void OnClickSign() { SignModule::Instance().SevenDaySign(false); }
  void OnClickSignDouble() { SignModule::SignByAd(); }

  FIELDS_OF(WindowBase, dayItem, sevenDayItem, signBtn, adSignBtn, signText, adSignText, rectRoot, rectCloseTips)
  ACTIONS(&UISevenDaySignPop::OnClickSign, &UISevenDaySignPop::OnClickSignDouble)

 private:
  void Refresh() {
    const std::span rows = SevenDaySignConfig::GetList();
    _days.clear();
    for (SignDayView* day : ShowRows(dayItem, rows.first(rows.size() - 1))) _days.push_back(day->object);
    _days.push_back(sevenDayItem->object);
    sevenDayItem->Show(rows.back());
    SetShowBtn();
  }

  void SetShowBtn() {
    const SignModule& sign = SignModule::Instance();
    const bool isSigned = sign.IsSigned(sign.SevenDaySignNum());
    signText->SetText(Util::GetLocalize(isSigned ? "Claimed" : "Draw_Down"));
    adSignText->SetText(Util::GetLocalize(isSigned ? "Claimed" : "Draw_Down_Double"));
    signBtn->SetInteractable(!isSigned);
    adSignBtn->SetInteractable(!isSigned && TimesModule::GetTimesByAd(EAd::DoubleSignIn) > 0);
  }

  // A small gift may lie below; then only the cross closes.
  void PlaceBesideGift() {
    const bool hasGift = ActivityManager::CheckDownGift(-500);
    rectRoot->position.y = hasGift ? 56 : 0;
    rectCloseTips->SetActive(!hasGift);
  }

  std::vector<Object*> _days;
  Bound<SignDayView> dayItem, sevenDayItem;
  Bound<Button> signBtn, adSignBtn;
  Bound<Text> signText, adSignText;
  Bound<Object> rectRoot, rectCloseTips;
};
EXPORT_CLASS(UISevenDaySignPop)
