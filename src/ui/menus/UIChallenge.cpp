#include "config/Levels.h"
#include "engine/Button.h"
#include "engine/ShowRows.h"
#include "engine/Tween.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/RedManager.h"
#include "player/TimesModule.h"
#include "ui/parts/RewardItemView.h"

class UIDragonPop;

// A challenge: who waits there, how often one may still go today, and what can be won.
class ChallengeItemView final : public Component {
 public:
  void Show(const ChallengeCfg& row) {
    _type = row.Type;
    textName->SetText(Util::GetLocalize(row.Name));
    textTimes->SetText(Util::GetLocalize("challenge_left_times", TimesModule::GetTimes(row.ChallengeTimes)));
    ShowRows(rewardTemp, row.RewardTypes, [](RewardItemView& reward, int prop) { reward.Show({prop, 0}); });
  }
  void OnClickStart() {
    if (_type == EChallengeType::Dragon) UIManager::OpenPop<UIDragonPop>();
  }
  // He patters in from the right.
  void OnEnabled() override {
    Tween::Stop(coil);
    Tween::Move(coil, {0, 0}).From({420, 0}).For(.4f).Unscaled();
  }
  FIELDS_OF(Component, textName, textTimes, rewardTemp, coil)
  ACTIONS(&ChallengeItemView::OnClickStart)

 private:
  EChallengeType _type{};
  Bound<Text> textName, textTimes;
  Bound<RewardItemView> rewardTemp;
  Bound<Object> coil;
};
EXPORT_CLASS(ChallengeItemView)

// Battles of another kind, a card each.
class UIChallenge final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    RedManager::Instance().DailyCheck(ERedType::CHALLENGE);
    AddListener<EGameEvent::TimesChange>([this] { ShowRows(itemTemp, ChallengeConfig::GetList()); });
    ShowRows(itemTemp, ChallengeConfig::GetList());
  }
  FIELDS_OF(WindowBase, itemTemp)

 private:
  Bound<ChallengeItemView> itemTemp;
};
EXPORT_CLASS(UIChallenge)
