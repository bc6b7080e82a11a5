#include "config/Activities.h"
#include "engine/Button.h"
#include "engine/ShowRows.h"
#include "framework/WindowBase.h"
#include "player/ActivityModule.h"
#include "ui/parts/RewardItemView.h"

// Where other players meet, and a gift for who drops in there.
class UIGameClubRewardPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::ActivityChange>([this] { RefreshButton(); });
    const std::vector<int> gifts = ActivityModule::GetActivityGift(ActivityModule::GAME_CLUB, true);
    _gift = gifts.empty() ? 0 : gifts.front();
    RefreshButton();
  }
  void OnClickGoto() {
    btnGoto->SetInteractable(false);
    ActivityModule::Instance().GotoGameClub();
  }
  void OnClickGet() { ActivityModule::Instance().BuyActivityGift(_gift); }
  FIELDS_OF(WindowBase, rewardTemp, btnGoto, btnGet)
  ACTIONS(&UIGameClubRewardPop::OnClickGoto, &UIGameClubRewardPop::OnClickGet)

 private:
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

  Bound<RewardItemView> rewardTemp;
  Bound<Button> btnGoto;
  Bound<Object> btnGet;
  int _gift = 0;
};
EXPORT_CLASS(UIGameClubRewardPop)
