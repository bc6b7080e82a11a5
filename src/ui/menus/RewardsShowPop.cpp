#include "engine/ShowRows.h"
#include "framework/AudioManager.h"
#include "framework/EffectManager.h"
#include "framework/WindowBase.h"
#include "ui/menus/RewardItemView.h"

// What the player has just got, one after the other. Arguments: the rewards, and what his VIP level added.
class RewardsShowPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    const auto rewards = Arg<std::vector<RewardShow>>(0), vip = Arg<std::vector<RewardShow>>(1);
    _closeTime = GameTime::UnscaledNow() + REST;
    vipRoot->SetActive(!vip.empty());
    EffectManager::PlayEffect("eff_rewards", object, {0, 0}, {.unscaleTime = true});
    Start(shown, Reveal(rewardItem, rewards));
    Start(shown, Reveal(vipRewardItem, vip));
  }
  // The tap that brought the reward must not close it.
  void OnClickClose() override {
    if (GameTime::UnscaledNow() > _closeTime) WindowBase::OnClickClose();
  }

  FIELDS_OF(WindowBase, rewardItem, vipRewardItem, vipRoot)

 private:
  static constexpr double REST = .7;

  static Task<> Reveal(Bound<RewardItemView> sample, std::vector<RewardShow> rewards) {
    std::vector<Object*> rows;
    ShowRows(sample, rewards, [&](RewardItemView& row, const RewardShow& reward) {
      row.Show(reward);
      Tween::Stop(row.object);
      row.object->scale = {0, 0};
      rows.push_back(row.object);
    });
    for (Object* row : rows) {
      co_await UnscaledSeconds(.15);
      AudioManager::PlayAudio(EAudio::ClaimReward);
      Tween::Scale(row, 1).For(.15f).Ease(EEase::OutBack).Unscaled();
    }
  }

  Bound<RewardItemView> rewardItem, vipRewardItem;
  Bound<Object> vipRoot;
  double _closeTime = 0;
};
EXPORT_CLASS(RewardsShowPop)
