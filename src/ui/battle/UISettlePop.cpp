#include "battle/buildings/BattleShop.h"
#include "battle/core/BattleManager.h"
#include "battle/flow/BattleModeBase.h"
#include "battle/run/BattleModule.h"
#include "battle/run/BuffOffers.h"
#include "config/Props.h"
#include "config/Texts.h"
#include "config/Towers.h"
#include "engine/Button.h"
#include "engine/Layout.h"
#include "engine/ProgressBar.h"
#include "engine/Screen.h"
#include "engine/ScrollView.h"
#include "engine/ShowRows.h"
#include "engine/Toggle.h"
#include "framework/AudioManager.h"
#include "framework/EffectManager.h"
#include "framework/GameEvents.h"
#include "framework/UIManager.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/ADManager.h"
#include "player/ActivityManager.h"
#include "player/LevelModule.h"
#include "player/RewardManager.h"
#include "player/VIPModule.h"
#include "ui/Faces.h"
#include "ui/Texts.h"
#include "ui/battle/LostLessonView.h"
#include "ui/parts/RewardItemView.h"
#include "ui/parts/StarRow.h"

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
    textPercent->SetText(Util::Format("{0:0%}", share));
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
    const Reply<bool> ad = ADManager::ShowInterstitialAd(isWin ? "n_lvComplete" : "n_lvFail");
    titleWin->SetActive(isWin);
    titleFailed->SetActive(!isWin);
    rays->SetActive(isWin);
    goAsleep->SetActive(!isWin);
    lesson->object->SetActive(!isWin && run && run->Type == EBattleType::Main);
    if (lesson->object->IsActive()) lesson->Show(*run);
    const bool hasReward = !BattleModule::Instance().SettleReward().empty();
    textReceive->SetText(Util::GetLocalize(hasReward ? "btn_claim" : "btn_ok"));
    btnDouble->SetInteractable(hasReward);
    starsRoot->SetActive(isWin && run && run->Type == EBattleType::Main);
    tabReward->SetOn(true);
    textDoubleTimes->SetText(TimesLeft(EAd::DoubleReward));
    ShowDamage();
    for (const auto& star : stars) star->SetActive(false);
    const int won = starsRoot->IsActive() ? LevelModule::Instance().GetLevelStar(run->Level) : 0;
    Start(shown, Celebrate(ad, isWin, won));
    nextStar->SetActive(won > 0 && won < std::ssize(stars));
    textNextStar->SetText(StarRule(won + 1));
    Layout::Rebuild(rectRoot);
    _height = rectRoot->size.y;
    PlaceBesideGift();
    AddListener<EGameEvent::ActivityChange>([this] { PlaceBesideGift(); });
    AddListener<EGameEvent::TimesChange>([this] { textDoubleTimes->SetText(TimesLeft(EAd::DoubleReward)); });
  }

  void OnClose() override {
    WindowBase::OnClose();
    ActivityManager::CloseDownGift();
  }

  void OnTabReward(bool on) {
    panelReward->SetActive(on);
    panelData->SetActive(!on);
  }
  void OnClickReceive() { Receive(); }
  void OnClickDouble() {
    if (!_isOver) Start(shown, Double());
  }

  FIELDS_OF(WindowBase, rectRoot, titleWin, titleFailed, rays, goAsleep, starsRoot, stars, panelReward, panelData,
            tabReward, goRewardEmpty, rewardTemp, dataList, dataTemp, textTotalDamage, textDoubleTimes, btnDouble,
            lesson, nextStar, textNextStar, textReceive)
  ACTIONS(&UISettlePop::OnTabReward, &UISettlePop::OnClickReceive, &UISettlePop::OnClickDouble)

 private:
  Task<> Double() {
    if (co_await BattleShop::DoubleReward()) Receive(true);
  }

  // What he has not seen here the player sees in the menu: the contents of chests, and whatever became more.
  void Receive(bool isDoubled = false) {
    if (std::exchange(_isOver, true)) return;
    const std::vector<RewardShow> rewards = BattleModule::Instance().TakeSettleReward();
    const bool isMore = isDoubled || !VIPModule::Instance().CalcAdditionalProps(rewards).empty();
    BattleManager::Out();
    RewardManager::GetReward(rewards, isMore || std::any_of(rewards.begin(), rewards.end(), IsChest));
  }

  // A small gift may lie below. The title stays where it is, whatever the pages hold.
  void PlaceBesideGift() {
    constexpr float FLAME = 30;  // it reaches beyond the title's place, and stays on the shortest phone
    const float top = (ActivityManager::CheckDownGift(-510) ? 166 : 50) + _height / 2;
    rectRoot->position.y = std::min(top, object->Size().y / 2 - FLAME);
  }

  static bool IsChest(const RewardShow& reward) {
    const PropCfg* prop = PropConfig::Get(reward.ID);
    return prop && prop->RewardType == ERewardType::Box;
  }

  // Nothing of it is lost below an ad.
  Task<> Celebrate(Reply<bool> ad, bool isWin, int won) {
    const std::vector<RewardShow>& rewards = BattleModule::Instance().SettleReward();
    goRewardEmpty->SetActive(rewards.empty());
    const std::vector<RewardItemView*> rows = ShowRows(rewardTemp, rewards);
    for (const RewardItemView* row : rows) row->object->scale = {0, 0};
    co_await ad;
    AudioManager::PlayFanfare(isWin ? BattleModule::Instance().Music().Win : EAudio::SettleFailed);
    if (won > 0) Start(shown, ShowStars(won));
    for (const RewardItemView* row : rows) {
      co_await UnscaledSeconds(.15);
      Tween::Scale(row->object, 1).For(.15f).Ease(EEase::OutBack).Unscaled();
      PlayControlSound("tick");
      EffectManager::PlayEffect("eff_gain", row->object, {0, 0}, {.unscaleTime = true});
    }
  }

  // They fall from above, each with a small shake. All of them are worth a party.
  Task<> ShowStars(int count) {
    co_await UnscaledSeconds(.75);
    for (std::size_t i = 0; i < std::min(stars.size(), static_cast<std::size_t>(std::max(count, 0))); ++i) {
      Object* star = stars[i];
      star->SetActive(true);
      Tween::Fade(star, 1).From(0).For(.15f).Unscaled();
      co_await Tween::Scale(star, 1).From(2).For(.2f).Ease(EEase::InQuad).Unscaled();
      AudioManager::PlayAudio(EAudio::SettleStar);
      EffectManager::PlayEffect("eff_star_won", starsRoot, star->position, {.unscaleTime = true});
      Tween::Shake(starsRoot, {8, 8}).For(.2f).Unscaled();
      co_await UnscaledSeconds(.15);
    }
    if (count < std::ssize(stars)) co_return;
    const glm::vec2 top = rays->ToLocal(UIManager::UICamera().ToWorld(Screen::Size() * glm::vec2{.5f, 1}));
    EffectManager::PlayEffect("eff_confetti", rays, top, {.duration = 6, .unscaleTime = true});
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
    constexpr float HEAD = 48, ROW = 72, MOST = 3.6f;
    panelData->size.y = HEAD + ROW * std::min(static_cast<float>(damage.size()), MOST);
    dataList->SetNormalized({0, 1});
  }

  Bound<Object> rectRoot, titleWin, titleFailed, rays, goAsleep, starsRoot, panelReward, panelData, goRewardEmpty,
      nextStar;
  std::vector<Bound<Object>> stars;  // as they are won
  Bound<Button> btnDouble;
  Bound<ScrollView> dataList;
  Bound<Toggle> tabReward;
  Bound<RewardItemView> rewardTemp;
  Bound<SettleDataView> dataTemp;
  Bound<Text> textTotalDamage, textDoubleTimes, textNextStar, textReceive;
  Bound<LostLessonView> lesson;
  bool _isOver = false;
  float _height = 0;  // as it opened
};
EXPORT_CLASS(UISettlePop)
