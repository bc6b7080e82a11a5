#include "config/Activities.h"
#include "config/Towers.h"
#include "engine/Button.h"
#include "engine/Random.h"
#include "engine/ShowRows.h"
#include "engine/Tween.h"
#include "framework/WindowBase.h"
#include "player/ActivityModule.h"
#include "player/RedManager.h"
#include "player/TowerModule.h"
#include "ui/parts/RewardItemView.h"

// Where other players meet, and a gift for who drops in there.
class UIGameClubRewardPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    RedManager::Instance().DailyCheck(ERedType::ADD_GAME_CLUB);
    AddListener<EGameEvent::ActivityChange>([this] { RefreshButton(); });
    const std::vector<int> gifts = ActivityModule::GetActivityGift(ActivityModule::GAME_CLUB, true);
    _gift = gifts.empty() ? 0 : gifts.front();
    RefreshButton();
    Start(shown, Talk());
  }
  void OnClickGoto() {
    btnGoto->SetInteractable(false);
    ActivityModule::Instance().GotoGameClub();
  }
  void OnClickGet() { ActivityModule::Instance().BuyActivityGift(_gift); }
  FIELDS_OF(WindowBase, tip, tipOne, tipOther, rewardTemp, btnGoto, btnGet)
  ACTIONS(&UIGameClubRewardPop::OnClickGoto, &UIGameClubRewardPop::OnClickGet)

 private:
  // They always know two more towers that suit each other.
  Task<> Talk() {
    std::vector<const TowerInfoCfg*> towers;
    for (const TowerData* tower : TowerModule::Instance().TowerList())
      if (tower->Unlock && tower->TowerType == ETowerType::Tower)
        towers.push_back(TowerInfoConfig::Get(tower->TowerId));
    const int count = static_cast<int>(towers.size());
    while (count > 1) {
      co_await UnscaledSeconds(3);
      const int one = Random::Looks().Int(0, count), other = (one + Random::Looks().Int(1, count)) % count;
      tipOne->SetSprite(FullName(towers[static_cast<std::size_t>(one)]->IconQuality.front()));
      tipOther->SetSprite(FullName(towers[static_cast<std::size_t>(other)]->IconQuality.front()));
      Tween::Scale(tip, 1).From(.6f).For(.2f).Ease(EEase::OutBack).Unscaled();
    }
  }

  void RefreshButton() {
    const ERewardStatus status = ActivityModule::Instance().GetGiftStatus(_gift);
    btnGoto->object->SetActive(status == ERewardStatus::Invalid);
    btnGoto->SetInteractable(true);
    btnGet->SetActive(status == ERewardStatus::CanGet);
    const ActivityGiftCfg* row = ActivityGiftConfig::Get(_gift);
    for (RewardItemView* reward :
         ShowRows(rewardTemp, row ? ToRewardShow(row->Reward.Pairs()) : std::vector<RewardShow>()))
      reward->SetTaken(status == ERewardStatus::HasGet);
  }

  Bound<Object> tip;
  Bound<Image> tipOne, tipOther;
  Bound<RewardItemView> rewardTemp;
  Bound<Button> btnGoto;
  Bound<Object> btnGet;
  int _gift = 0;
};
EXPORT_CLASS(UIGameClubRewardPop)
