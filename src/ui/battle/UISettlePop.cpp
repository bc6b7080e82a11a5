#include "battle/controller/BattleModule.h"
#include "battle/controller/BuffOffers.h"
#include "battle/core/BattleManager.h"
#include "config/Props.h"
#include "config/Shop.h"
#include "config/Towers.h"
#include "engine/ProgressBar.h"
#include "engine/ShowRows.h"
#include "engine/Toggle.h"
#include "framework/ADManager.h"
#include "framework/AudioManager.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/LevelModule.h"
#include "player/RewardManager.h"
#include "ui/battle/BattleTexts.h"
#include "ui/menus/RewardItemView.h"

// What one kind of towers did in the run.
class SettleDataView final : public Component {
 public:
  void Show(int towerID, double damage, float share) {
    const TowerInfoCfg* tower = TowerInfoConfig::Get(towerID);
    if (!tower) return;
    if (!tower->IconQuality.empty()) imgIcon->SetSprite(tower->IconQuality.front());
    textName->SetText(Util::GetLocalize(tower->Name));
    textDamage->SetText(Extend::ToShort(damage, true));
    textPercent->SetText(Util::Format("{0:0.#%}", share));
    progress->SetValue(share);
  }
  FIELDS_OF(Component, imgIcon, textName, textDamage, textPercent, progress)

 private:
  Bound<Image> imgIcon;
  Bound<Text> textName, textDamage, textPercent;
  Bound<ProgressBar> progress;
};
EXPORT_CLASS(SettleDataView)

// How the battle went: stars, rewards, and what each tower did for the player. Argument: won or lost.
class UISettlePop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    const bool isWin = Arg<bool>(0);
    const BattleData* run = BattleModule::Instance().Data();
    _isOver = false;
    titleWin->SetActive(isWin);
    titleFailed->SetActive(!isWin);
    rays->SetActive(isWin);
    starsRoot->SetActive(isWin && run && run->Type == EBattleType::Main);
    AudioManager::PlayAudio(isWin ? EAudio::SettleWin : EAudio::SettleFailed);
    tabReward->SetOn(true);
    if (const RewardedVideoCfg* ad = RewardedVideoConfig::Get(AD_DOUBLE))
      textDoubleTimes->SetText(TimesLeft(ad->limit));
    ShowDamage();
    Start(shown, ShowRewards());
    for (Object* star : starsRoot->Children()) star->SetActive(false);
    if (starsRoot->IsActive()) Start(shown, ShowStars(LevelModule::Instance().GetLevelStar(run->Level)));
  }

  void OnTabReward(bool on) {
    panelReward->SetActive(on);
    panelData->SetActive(!on);
  }
  void OnClickReceive() {
    if (std::exchange(_isOver, true)) return;
    const std::vector<RewardShow> rewards = BattleModule::Instance().TakeSettleReward();
    BattleManager::Out();
    RewardManager::GetReward(rewards, std::any_of(rewards.begin(), rewards.end(), IsChest));
  }
  void OnClickDouble() {
    if (_isOver) return;
    ADManager::ShowRewardAd(AD_DOUBLE, [window = Ref(this)] {
      if (window && window->_isOver) return;
      BattleModule::Instance().ChangeSettleReward(1);
      if (window) window->OnClickReceive();
    });
  }

  FIELDS_OF(WindowBase, titleWin, titleFailed, rays, starsRoot, panelReward, panelData, tabReward, rewardTemp, dataTemp,
            textDoubleTimes)
  ACTIONS(&UISettlePop::OnTabReward, &UISettlePop::OnClickReceive, &UISettlePop::OnClickDouble)

 private:
  static constexpr int AD_DOUBLE = 2203;

  // What was in it the player sees in the menu; the rest he has seen here.
  static bool IsChest(const RewardShow& reward) {
    const PropCfg* prop = PropConfig::Get(reward.ID);
    return prop && prop->RewardType == ERewardType::Box;
  }

  Task<> ShowRewards() {
    std::vector<Object*> rows;
    ShowRows(rewardTemp, BattleModule::Instance().SettleReward(), [&](RewardItemView& row, const RewardShow& reward) {
      row.Show(reward);
      row.object->scale = {0, 0};
      rows.push_back(row.object);
    });
    for (Object* row : rows) {
      co_await UnscaledSeconds(.15);
      Tween::Scale(row, 1).For(.15f).Ease(EEase::OutBack).Unscaled();
    }
  }

  // They fall from above, each with a small shake.
  Task<> ShowStars(int count) {
    co_await UnscaledSeconds(.75);
    for (int i = 0; i < count && i < static_cast<int>(starsRoot->Children().size()); ++i) {
      Object* star = starsRoot->Find(fmt::format("star_{}", i + 1));
      star->SetActive(true);
      Tween::Fade(star, 1).From(0).For(.15f).Unscaled();
      co_await Tween::Scale(star, 1).From(2).For(.2f).Ease(EEase::InQuad).Unscaled();
      AudioManager::PlayAudio(EAudio::SettleStar);
      Tween::Shake(starsRoot, {8, 8}).For(.2f).Unscaled();
      co_await UnscaledSeconds(.15);
    }
  }

  void ShowDamage() {
    const BattleData* run = BattleModule::Instance().Data();
    std::vector<std::pair<int, double>> damage;
    if (run) damage.assign(run->DicDamage.begin(), run->DicDamage.end());
    std::stable_sort(damage.begin(), damage.end(), [](const auto& a, const auto& b) { return a.second > b.second; });
    constexpr std::size_t LINES = 5;
    double sum = 0;
    for (const auto& [tower, amount] : damage) sum += amount;
    if (damage.size() > LINES) damage.resize(LINES);
    ShowRows(dataTemp, damage, [sum](SettleDataView& row, const std::pair<int, double>& line) {
      row.Show(line.first, line.second, sum > 0 ? static_cast<float>(line.second / sum) : 0);
    });
  }

  Bound<Object> titleWin, titleFailed, rays, starsRoot, panelReward, panelData;
  Bound<Toggle> tabReward;
  Bound<RewardItemView> rewardTemp;
  Bound<SettleDataView> dataTemp;
  Bound<Text> textDoubleTimes;
  bool _isOver = false;
};
EXPORT_CLASS(UISettlePop)
