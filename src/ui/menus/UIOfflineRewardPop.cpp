#include "config/ConstValue.h"
#include "config/Shop.h"
#include "engine/ShowRows.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/ActivityManager.h"
#include "player/LevelModule.h"
#include "player/OfflineRewardModule.h"
#include "player/StaminaModule.h"
#include "player/TimesModule.h"
#include "ui/Texts.h"
#include "ui/parts/RewardItemView.h"

class UIStaminaChargePop;

// What gathered while the player was away, and a patrol that brings some hours at once: for Energy as long as there are
// patrols left today, then for ads.
class UIOfflineRewardPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::OfflineReward>([this] { Refresh(); });
    AddListener<EGameEvent::StaminaChanged>([this] { Refresh(); });
    AddListener<EGameEvent::TimesChange>([this] { Refresh(); });
    AddListener<EGameEvent::ActivityChange>([this] { PlaceBesideGift(); });
    AddListener<EGameEvent::Update>([this] { timeText->SetText(OfflineRewardModule::Instance().OfflineHour()); });
    ShowRates();
    maxTipsText->SetText(Util::GetLocalize("Offline_Reward_2", OfflineRewardModule::Instance().GetOfflineMaxHours()));
    Refresh();
    PlaceBesideGift();
  }
  void OnClose() override {
    WindowBase::OnClose();
    ActivityManager::CloseDownGift();
  }
  void OnClickGet() {
    if (OfflineRewardModule::Instance().RewardShowList().empty()) return Util::FloatTips("No_Reward");
    OfflineRewardModule::Instance().GetReward();
  }
  void OnClickStamina() {
    if (!OfflineRewardModule::Instance().PatrolForStamina()) UIManager::OpenPop<UIStaminaChargePop>();
  }
  void OnClickAd() { OfflineRewardModule::Instance().PatrolForAd(); }

  FIELDS_OF(WindowBase, rectRoot, timeText, maxTipsText, rewardOmnis, adNumText, staminaCost, staminaGetBtn, adGetBtn,
            noItem, rewardItem)
  ACTIONS(&UIOfflineRewardPop::OnClickGet, &UIOfflineRewardPop::OnClickStamina, &UIOfflineRewardPop::OnClickAd)

 private:
  // A small gift may lie below.
  void PlaceBesideGift() { rectRoot->position.y = ActivityManager::CheckDownGift(-480) ? 70 : 0; }

  // Coins and draws from a chest that an hour brings at the player's level.
  void ShowRates() {
    const OfflineRewardCfg* row = OfflineRewardConfig::Get(LevelModule::Instance().CurrLevel());
    for (std::size_t i = 0; i < rewardOmnis.size(); ++i)
      rewardOmnis[i]->SetText(
          row ? fmt::format("{}/{}", i == 0 ? row->CoinNum : row->RewardNum, Util::GetLocalize("Hour")) : "");
  }

  void Refresh() {
    const auto& rewards = OfflineRewardModule::Instance().RewardShowList();
    noItem->SetActive(rewards.empty());
    ShowRows(rewardItem, rewards);

    const int patrols = ConstValue::PatrolRewardTimesID, cost = ConstValue::StaminaCostPatrol;
    const bool isForAd = TimesModule::GetTimes(patrols) < 1;
    const int left = isForAd ? TimesModule::GetTimesByAd(EAd::Patrol) : TimesModule::GetTimes(patrols);
    const int max = isForAd ? TimesModule::GetMaxTimesByAd(EAd::Patrol) : TimesModule::GetMaxTimes(patrols);
    adGetBtn->SetActive(isForAd);
    staminaGetBtn->SetActive(!isForAd);
    staminaCost->SetText(Enough(StaminaModule::CurrentStamina() >= cost, cost));
    adNumText->SetText(Util::GetLocalize("Offline_Reward_4") + fmt::format("{}/{}", left, max));
  }

  Bound<Text> timeText, maxTipsText, adNumText, staminaCost;
  std::vector<Bound<Text>> rewardOmnis;
  Bound<Object> rectRoot, staminaGetBtn, adGetBtn, noItem;
  Bound<RewardItemView> rewardItem;
};
EXPORT_CLASS(UIOfflineRewardPop)
