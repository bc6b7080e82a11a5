#include "battle/core/BattleManager.h"
#include "config/Levels.h"
#include "config/Shop.h"
#include "engine/Button.h"
#include "engine/Clips.h"
#include "engine/ShowRows.h"
#include "engine/Tween.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/ADManager.h"
#include "player/BagModule.h"
#include "player/ChallengeModule.h"
#include "player/TimesModule.h"
#include "ui/Texts.h"
#include "ui/parts/RewardItemView.h"

// Coil, level by level: what he remembers, what he gives, and two ways to it.
class UIDragonPop final : public WindowBase {
 public:
  void OnInit() override {
    WindowBase::OnInit();
    _place = coil->position;
  }
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::TimesChange>([this] { RefreshTimes(); });
    _level = Data().Level;
    Turn(0);
    RefreshTimes();
  }
  void OnClickLeft() { Turn(-1); }
  void OnClickRight() { Turn(1); }
  // The battle takes the day's try once it has begun.
  void OnClickChallenge() {
    if (TimesModule::GetTimes(Row().ChallengeTimes) < 1) return Util::FloatTips("no_times_tips");
    BattleManager::Start(EBattleType::Dragon, _level);
  }
  void OnClickClean() {
    ADManager::ShowRewardAd(Row().CleanAd, [window = Ref(this)] {
      ChallengeModule::Instance().CleanLevel(EChallengeType::Dragon);
      if (window) window->RefreshTimes();
    });
  }

  FIELDS_OF(WindowBase, coil, memory, textMemory, goLevelLight, goLockTips, textLevel, btnLeft, btnRight, rewardTemp,
            btnChallenge, textChallenge, btnClean, textClean, textCoin, goRule)
  ACTIONS(&UIDragonPop::OnClickLeft, &UIDragonPop::OnClickRight, &UIDragonPop::OnClickChallenge,
          &UIDragonPop::OnClickClean)

 private:
  static ChallengeData Data() { return ChallengeModule::Instance().GetChallengeData(EChallengeType::Dragon); }
  static const ChallengeCfg& Row() { return *ChallengeConfig::Get(EChallengeType::Dragon); }

  void RefreshLevel() {
    const bool isWon = _level <= Data().Won(), isLocked = _level > Data().Level;
    textLevel->SetText(Util::GetLocalize("level_key", _level));
    btnLeft->SetActive(_level > 1);
    btnRight->SetActive(!isLocked && DragonLevelConfig::Get(_level + 1));
    btnChallenge->SetActive(!isLocked);
    goLevelLight->SetActive(isWon);
    goLockTips->SetActive(isLocked);
    memory->SetActive(!isWon && !isLocked);
    textMemory->SetText(Util::GetLocalize(fmt::format("dragon_memory_{}", _level)));
    std::vector<RewardShow> rewards;
    if (const DragonLevelCfg* row = DragonLevelConfig::Get(_level))
      for (const auto& group : row->WinReward.Groups())
        for (const IntPair& reward : group.Pairs()) rewards.push_back({reward.first, reward.second});
    ShowRows(rewardTemp, rewards);
  }

  void RefreshTimes() {
    const int tries = TimesModule::GetTimes(Row().ChallengeTimes);
    textChallenge->SetText(TimesLeft(Row().ChallengeTimes));
    btnChallenge->Get<Image>()->SetSprite(tries > 0 ? "common/button_orange" : "common/button_grey");
    btnClean->SetActive(Data().TopLevel > 0);
    const int visits = TimesModule::GetTimesByAd(Row().CleanAd);
    btnClean->grey = visits > 0 ? 0 : 1;
    btnClean->Get<Clips>()->Keep(visits > 0 ? "wobble" : "");
    goRule->SetActive(Data().TopLevel == 0);  // it is another kind of battle
    if (const RewardedVideoCfg* ad = RewardedVideoConfig::Get(Row().CleanAd)) textClean->SetText(TimesLeft(ad->limit));
    const int swept = TimesModule::GetMaxTimesByAd(Row().CleanAd) - visits;
    int coins = 0;
    for (const RewardShow& reward : ChallengeModule::Instance().GetCleanReward(EChallengeType::Dragon, swept))
      if (reward.ID == BagModule::COIN) coins += reward.Num;
    textCoin->SetText("+" + Extend::ToShort(coins));
  }

  // The next one slides in from the arrow's side, and then he speaks.
  void Turn(int by) {
    _level += by;
    RefreshLevel();
    for (Object* one : {coil.target, memory.target}) Tween::Stop(one);
    Tween::Move(coil, _place).From(_place + glm::vec2{300.f * static_cast<float>(by), 0}).For(.25f).Unscaled();
    Tween::Scale(memory, 1).From(0).For(.2f).After(.2f).Ease(EEase::OutBack).Unscaled();
  }

  int _level = 1;
  glm::vec2 _place{0, 0};  // of Coil
  Bound<Object> coil, memory, goLevelLight, goLockTips, btnLeft, btnRight, btnChallenge, btnClean, goRule;
  Bound<Text> textMemory, textLevel, textChallenge, textClean, textCoin;
  Bound<RewardItemView> rewardTemp;
};
EXPORT_CLASS(UIDragonPop)
