#include "engine/Clips.h"
#include "engine/ShowRows.h"
#include "engine/Time.h"
#include "framework/AudioManager.h"
#include "framework/CrossWindow.h"
#include "framework/EffectManager.h"
#include "framework/WindowBase.h"
#include "ui/parts/RewardItemView.h"

// What the player has just got, one after the other. Arguments: the rewards, and what his VIP level added.
class RewardsShowPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    const auto rewards = Arg<std::vector<RewardShow>>(0), vip = Arg<std::vector<RewardShow>>(1);
    vipRoot->SetActive(!vip.empty());
    Tween::Stop(hint);
    Tween::Fade(hint, 1).From(0).For(.2f).After(rest).Unscaled();  // once a tap closes it
    _unseen = rewards.size() + vip.size();
    _isHurried = false;
    Start(shown, Celebrate());
    Start(shown, Reveal(rewardItem, rewards));
    Start(shown, Reveal(vipRewardItem, vip));
  }
  // Who taps before the last of many is there sees it first.
  void OnClickClose() override {
    if (!_unseen) return WindowBase::OnClickClose();
    _isHurried = !Rests();
  }
  void OnClose() override {
    RewardItemView::FlyHomeAll(*object);
    WindowBase::OnClose();
  }

  FIELDS_OF(WindowBase, character, rewardItem, vipRewardItem, vipRoot, hint)

 private:
  // Who comes from a battle meets it behind the wall.
  static detail::Wait WallOpens() {
    return Until([] { return !UIManager::Cross().HidesMiddle(); });
  }
  Task<> Celebrate() {
    character->object->alpha = 0;
    co_await WallOpens();
    character->object->alpha = 1;
    character->Play("coming", false, false);
    character->Then("daiji", true);
    EffectManager::PlayEffect("eff_rewards", object, {0, 0}, {.unscaleTime = true});
  }
  Task<> Reveal(Bound<RewardItemView> sample, std::vector<RewardShow> rewards) {
    const std::vector<RewardItemView*> rows = ShowRows(sample, rewards);
    for (const RewardItemView* row : rows) {
      Tween::Stop(row->object);
      row->object->scale = {0, 0};
    }
    co_await WallOpens();
    for (const RewardItemView* row : rows) {
      co_await Until(
          [this, next = GameTime::UnscaledNow() + .15] { return _isHurried || GameTime::UnscaledNow() >= next; });
      --_unseen;
      AudioManager::PlayAudio(EAudio::ClaimReward);
      Tween::Scale(row->object, 1).For(.15f).Ease(EEase::OutBack).Unscaled();
    }
  }

  Bound<Clips> character;  // who brings it
  Bound<RewardItemView> rewardItem, vipRewardItem;
  Bound<Object> vipRoot, hint;
  std::size_t _unseen = 0;
  bool _isHurried = false;
};
EXPORT_CLASS(RewardsShowPop)
