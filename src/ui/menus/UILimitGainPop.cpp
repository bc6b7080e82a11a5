#include "battle/buildings/BattleShop.h"
#include "battle/core/BattleManager.h"
#include "battle/run/BattleData.h"
#include "config/Shop.h"
#include "config/Skills.h"
#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/ProgressBar.h"
#include "engine/Time.h"
#include "framework/TimeHelper.h"
#include "framework/TimerView.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/LimitGainModule.h"
#include "player/TimesModule.h"
#include "ui/Texts.h"

// One of the boosts: what it does, for how long, and how good it has become.
class LimitGainView final : public Component {
 public:
  void Show(int type) {
    _gainType = type;
    const LimitGainData data = LimitGainModule::Instance().GetGainData(type);
    const LimitGainCfg* row = LimitGainModule::GetGainCfg(type, data.level);
    if (!row) return;
    if (const BuffCfg* buff = BuffConfig::Get(row->Buff)) {
      textName->SetText(Util::GetLocalize(buff->Name));
      textDesc->SetText(BuffExt::GetDesc(*buff));
      imgIcon->SetSprite(buff->Icon);
    }
    textDuration->SetText(fmt::format("{}{}", row->Duration / 60, Util::GetLocalize("str_minute")));
    const bool isBest = !LimitGainModule::GetGainCfg(type, data.level + 1);
    textLevel->SetText(isBest ? "MAX" : std::to_string(data.level));
    textProgress->SetText(isBest ? "" : fmt::format("{}/{}", data.exp, row->UpExp));  // uses are counted on
    sliderProgress->SetValue(isBest ? 1 : static_cast<float>(data.exp) / static_cast<float>(std::max(1, row->UpExp)));

    const double left = static_cast<double>(data.endTimeStamp) - TimeHelper::GetTimeStamp();
    btnAd->object->SetActive(left <= 0);
    btnAd->object->grey = TimesModule::GetTimesByAd(row->AdID) > 0 ? 0 : 1;
    btnInActive->object->SetActive(left > 0);
    constexpr double LATE = 2;  // it has surely ended when the clock says so
    if (left > 0) timerView->Show(left + LATE, ETimerText::MS, {.done = [this] { Show(_gainType); }});
  }

  void OnClickAd() { LimitGainModule::Instance().GainForAd(_gainType); }
  void OnClickInActive() { Util::FloatTips("limit_gain_in_work_tips"); }

  FIELDS_OF(Component, textName, textDesc, textDuration, textProgress, textLevel, timerView, imgIcon, sliderProgress,
            btnAd, btnInActive)
  ACTIONS(&LimitGainView::OnClickAd, &LimitGainView::OnClickInActive)

 private:
  Bound<Text> textName, textDesc, textDuration, textProgress, textLevel;
  Bound<TimerView> timerView;
  Bound<Image> imgIcon;
  Bound<ProgressBar> sliderProgress;
  Bound<Button> btnAd, btnInActive;
  int _gainType = 1;
};
EXPORT_CLASS(LimitGainView)

// What helps everybody until the battle is over, once in it.
class BattleGainView final : public Component {
 public:
  void Show() {
    const RewardedVideoCfg* ad = RewardedVideoConfig::Get(static_cast<int>(EAd::BattleBoost));
    const BuffCfg* buff = ad ? BuffConfig::Get(ad->BattleExtraBuff) : nullptr;
    object->SetActive(buff && BattleManager::State() != EBattleState::None);
    if (!buff) return;
    textName->SetText(Util::GetLocalize(buff->Name));
    textDesc->SetText(BuffExt::GetDesc(*buff));
    imgIcon->SetSprite(buff->Icon);
    const bool isLeft = TimesModule::GetTimesByAd(EAd::BattleBoost) > 0;
    btnAd->SetActive(isLeft);
    goWorks->SetActive(!isLeft);
  }
  void OnClickAd() { BattleShop::Boost(); }

  FIELDS_OF(Component, textName, textDesc, imgIcon, btnAd, goWorks)
  ACTIONS(&BattleGainView::OnClickAd)

 private:
  Bound<Text> textName, textDesc;
  Bound<Image> imgIcon;
  Bound<Object> btnAd, goWorks;
};
EXPORT_CLASS(BattleGainView)

// Boosts for all battles of the next while, and one for this one, each for an ad. A fight waits meanwhile.
class UILimitGainPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::LimitGainChange>([this] { Refresh(); });
    AddListener<EGameEvent::TimesChange>([this] { Refresh(); });
    if (BattleManager::TimePresses()) GameTime::Pause(shown, "timed boosts");
    Refresh();
  }
  FIELDS_OF(WindowBase, panel, gainViews, battleView)

 private:
  void Refresh() {
    for (std::size_t i = 0; i < gainViews.size(); ++i) gainViews[i]->Show(static_cast<int>(i) + 1);
    battleView->Show();
    constexpr float HEIGHT = 780, ROW = 204;
    panel->size.y = HEIGHT + (battleView->object->IsActiveSelf() ? ROW : 0);
  }
  Bound<Object> panel;
  std::vector<Bound<LimitGainView>> gainViews;
  Bound<BattleGainView> battleView;
};
EXPORT_CLASS(UILimitGainPop)
