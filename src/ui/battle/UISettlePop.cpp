#include "battle/controller/BattleModeBase.h"
#include "battle/controller/BattleModule.h"
#include "battle/controller/BattleShop.h"
#include "battle/controller/BuffOffers.h"
#include "battle/core/BattleManager.h"
#include "config/Props.h"
#include "config/Towers.h"
#include "engine/Button.h"
#include "engine/ProgressBar.h"
#include "engine/ScrollView.h"
#include "engine/ShowRows.h"
#include "engine/Toggle.h"
#include "framework/AudioManager.h"
#include "framework/EffectManager.h"
#include "framework/GameEvents.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/ADManager.h"
#include "player/ActivityManager.h"
#include "player/LevelModule.h"
#include "player/RewardManager.h"
#include "player/VIPModule.h"
#include "ui/Faces.h"
#include "ui/Texts.h"
#include "ui/menus/RewardItemView.h"
#include "ui/menus/StarRow.h"

// What one kind of towers did in the run, and how it stands at the end.
class SettleDataView final : public Component {
 public:
  void Show(const BattleData& run, int towerID, double damage, float share) {
    const TowerInfoCfg* tower = TowerInfoConfig::Get(towerID);
    if (!tower) return;
    ShowFace(*imgQuality, *imgIcon, *tower);
    const BattleModeBase* mode = BattleManager::BattleMode();
    textNum->SetText(fmt::format("x{}", mode ? mode->CountBuildings(towerID) : 0));
    textName->SetText(Util::GetLocalize(tower->Name));
    textDamage->SetText(Extend::ToShort(damage, true));
    textPercent->SetText(Util::Format("{0:0.##%}", share));
    sliderPercent->SetValue(share);
    stars->Show(GetTowerStar(run, towerID));
  }
  FIELDS_OF(Component, imgQuality, imgIcon, textNum, textName, textDamage, textPercent, sliderPercent, stars)

 private:
  Bound<Image> imgQuality, imgIcon;
  Bound<Text> textNum, textName, textDamage, textPercent;
  Bound<ProgressBar> sliderPercent;
  Bound<StarRow> stars;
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
    ADManager::ShowInterstitialAd(isWin ? "n_lvComplete" : "n_lvFail");
    titleWin->SetActive(isWin);
    titleFailed->SetActive(!isWin);
    rays->SetActive(isWin);
    goAsleep->SetActive(!isWin);
    btnDouble->SetInteractable(!BattleModule::Instance().SettleReward().empty());
    starsRoot->SetActive(isWin && run && run->Type == EBattleType::Main);
    AudioManager::PlayAudio(isWin ? EAudio::SettleWin : EAudio::SettleFailed);
    tabReward->SetOn(true);
    textDoubleTimes->SetText(TimesLeft(EAd::DoubleReward));
    ShowDamage();
    PlaceBesideGift();
    AddListener<EGameEvent::ActivityChange>([this] { PlaceBesideGift(); });
    Start(shown, ShowRewards());
    for (const auto& star : stars) star->SetActive(false);
    if (starsRoot->IsActive()) Start(shown, ShowStars(LevelModule::Instance().GetLevelStar(run->Level)));
  }

  void OnClose() override {
    WindowBase::OnClose();
    ActivityManager::CloseDownGift();
  }

  void OnTabReward(bool on) {
    panelReward->SetActive(on);
    panelData->SetActive(!on);
  }
  void OnClickReceive() { Receive(false); }
  void OnClickDouble() {
    if (!_isOver) Start(shown, Double());
  }

  FIELDS_OF(WindowBase, rectRoot, titleWin, titleFailed, rays, goAsleep, starsRoot, stars, panelReward, panelData,
            tabReward, goRewardEmpty, rewardTemp, dataList, dataTemp, textTotalDamage, textDoubleTimes, btnDouble)
  ACTIONS(&UISettlePop::OnTabReward, &UISettlePop::OnClickReceive, &UISettlePop::OnClickDouble)

 private:
  Task<> Double() {
    if (co_await BattleShop::DoubleReward()) Receive(true);
  }

  // What he has not seen here the player sees in the menu: the contents of chests, and whatever became more.
  void Receive(bool isDoubled) {
    if (std::exchange(_isOver, true)) return;
    const std::vector<RewardShow> rewards = BattleModule::Instance().TakeSettleReward();
    const bool isMore = isDoubled || !VIPModule::Instance().CalcAdditionalProps(rewards).empty();
    BattleManager::Out();
    RewardManager::GetReward(rewards, isMore || std::any_of(rewards.begin(), rewards.end(), IsChest));
  }

  // A small gift may lie below.
  void PlaceBesideGift() { rectRoot->position.y = ActivityManager::CheckDownGift(-510) ? 166 : 50; }

  static bool IsChest(const RewardShow& reward) {
    const PropCfg* prop = PropConfig::Get(reward.ID);
    return prop && prop->RewardType == ERewardType::Box;
  }

  Task<> ShowRewards() {
    const std::vector<RewardShow>& rewards = BattleModule::Instance().SettleReward();
    goRewardEmpty->SetActive(rewards.empty());
    const std::vector<RewardItemView*> rows = ShowRows(rewardTemp, rewards);
    for (const RewardItemView* row : rows) row->object->scale = {0, 0};
    for (const RewardItemView* row : rows) {
      co_await UnscaledSeconds(.15);
      Tween::Scale(row->object, 1).For(.15f).Ease(EEase::OutBack).Unscaled();
      PlayControlSound("tick");
      EffectManager::PlayEffect("eff_gain", row->object, {0, 0}, {.unscaleTime = true});
    }
  }

  // They fall from above, each with a small shake.
  Task<> ShowStars(int count) {
    co_await UnscaledSeconds(.75);
    for (std::size_t i = 0; i < std::min(stars.size(), static_cast<std::size_t>(std::max(count, 0))); ++i) {
      Object* star = stars[i];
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
    double sum = 0;
    for (const auto& [tower, amount] : damage) sum += amount;
    textTotalDamage->SetText(Util::GetLocalize("battle_data_total_title") + "<color=orange.2>" +
                             Extend::ToShort(sum, true));
    ShowRows(dataTemp, damage, [run, sum](SettleDataView& row, const std::pair<int, double>& line) {
      row.Show(*run, line.first, line.second, sum > 0 ? static_cast<float>(line.second / sum) : 0);
    });
    dataList->SetNormalized({0, 1});
  }

  Bound<Object> rectRoot, titleWin, titleFailed, rays, goAsleep, starsRoot, panelReward, panelData, goRewardEmpty;
  std::vector<Bound<Object>> stars;  // as they are won
  Bound<Button> btnDouble;
  Bound<ScrollView> dataList;
  Bound<Toggle> tabReward;
  Bound<RewardItemView> rewardTemp;
  Bound<SettleDataView> dataTemp;
  Bound<Text> textTotalDamage, textDoubleTimes;
  bool _isOver = false;
};
EXPORT_CLASS(UISettlePop)
