#include "engine/Clips.h"
#include "engine/RecycleList.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/LevelModes.h"
#include "player/LevelModule.h"
#include "player/PlayerModule.h"
#include "player/RankingModule.h"
#include "ui/parts/RankingListItem.h"
#include "ui/parts/RedTipsView.h"

class UIRankingRulesPop;

// Who has come how far in each mode, with the player's own row always in sight, and the chest for his rank.
class UIRanking final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    AddListener<EGameEvent::RankingRewardStateChanged>([this](ELevelMode, bool waits) {
      if (waits) RefreshRewardIcon();
    });
    AddListener<EGameEvent::NameChanged>([this](const std::string&) { RefreshRows(); });
    AddListener<EGameEvent::HeadChanged>([this](int) { RefreshRows(); });
    AddListener<EGameEvent::FrameChanged>([this](int) { RefreshRows(); });
    for (std::size_t i = 0; i < tabs.size(); ++i) tabs[i]->SetOn(i == 0, false);
    constexpr float WITH_TABS = -417, WITHOUT = -331;
    const bool hasModes = LevelModes::Instance().IsLevelModeUnlocked();
    tabRoot->SetActive(hasModes);
    page->size.y = hasModes ? WITH_TABS : WITHOUT;
    ShowMode();
  }
  void OnTabSelected(bool isOn) {
    if (isOn) ShowMode();
  }
  void OnClickInfo() { UIManager::OpenPop<UIRankingRulesPop>(); }
  void OnClickReward() {
    if (RankingModule::Instance().GetRewardState(_mode)) Start(shown, ClaimReward());
  }
  void OnFrame() override { UpdateSelfItemVisibility(); }

  FIELDS_OF(WindowBase, rewardIcon, chest, closed, opened, rewardRedView, tabRoot, tabs, page, search, news, teddy,
            newsSign, newsText, list, selfRoot, selfItem)
  ACTIONS(&UIRanking::OnTabSelected, &UIRanking::OnClickInfo, &UIRanking::OnClickReward)

 private:
  Task<> ClaimReward() {
    const Reply<bool> claimed = RankingModule::Instance().ClaimReward(_mode);
    chest->Play("open", false, false);
    co_await chest->End();
    co_await claimed;
    RefreshRewardIcon();
  }

  // What is known of the mode at once, and then what has changed.
  void ShowMode() {
    _mode = ChosenMode(tabs);
    _refresh.End();
    RefreshRewardIcon();
    ShowList(RankingModule::Instance().GetCachedRankingData(_mode));
    SlideIn();
    if (!RankingModule::IsAsleep()) ShowNews("ranking_loading", "icon/telescope");
    search->SetActive(!_rows->empty());
    Start(_refresh, RefreshRanking());
  }

  Task<> RefreshRanking() {
    RankingModule& ranking = RankingModule::Instance();
    const RankingModule::List rows = co_await ranking.GetRankingData(_mode);
    const bool wasEmpty = _rows->empty();
    if (rows != _rows) ShowList(rows);
    if (wasEmpty) SlideIn();
    RefreshRewardIcon();
    search->SetActive(false);
    if (ranking.IsAsleep()) co_return ShowNews("ranking_asleep", "icon/zzz");
    if (ranking.IsReached(_mode)) co_return ShowNews("ranking_empty", "icon/trophy");
    ShowNews("ranking_offline", "icon/cloud-with-lightning");
    if (!_rows->empty()) Util::FloatTips("ranking_offline");
  }

  // In place of a list that has no rows.
  void ShowNews(std::string_view key, const std::string& sign) {
    news->SetActive(_rows->empty());
    newsText->SetText(Util::GetLocalize(key));
    newsSign->SetSprite(sign);
    teddy->Keep(RankingModule::IsAsleep() ? "3" : "daiji");
  }

  void ShowList(RankingModule::List rows) {
    _rows = std::move(rows);
    const std::string& own = PlayerModule::Instance().ID();
    list->Show(_rows->size(), [this, own](RankingListItem& item, int index) {
      const RankingData& row = (*_rows)[static_cast<std::size_t>(index)];
      item.Show(row, row.Info.ID == own);
    });
    _ownLine = RankingModule::Instance().GetPlayerRank(_mode) - 1;
    ShowOwnRow();
  }
  void RefreshRows() {
    list->Refresh();
    ShowOwnRow();
  }
  void ShowOwnRow() {
    selfItem->Show(RankingModule::Instance().GetPlayerRankingData(_mode), true, _ownLine < 0);
    UpdateSelfItemVisibility();
  }

  void SlideIn() const {
    for (std::size_t i = 0; i < list->Living().size(); ++i)
      list->Living()[i]->Get<RankingListItem>()->SlideIn(.03f * static_cast<float>(i));
  }

  // His row in the list takes the place of the one at the foot when it comes by.
  void UpdateSelfItemVisibility() {
    const Object* row = _ownLine < 0 ? nullptr : list->Living(_ownLine);
    selfRoot->SetActive(!row || row->WorldPosition().y < selfItem->object->WorldPosition().y);
  }

  void RefreshRewardIcon() {
    constexpr const char* CHESTS[] = {"menu/chest_3", "menu/chest_5", "menu/chest_6"};
    const std::string picture = CHESTS[static_cast<int>(_mode)];
    closed->SetSprite(picture);
    opened->SetSprite(picture + "_open");
    chest->Keep("idle");
    rewardIcon->SetActive(RankingModule::Instance().GetRewardState(_mode));
    rewardRedView->Show(RankingModule::GetRedTypeForMode(_mode));
  }

  ELevelMode _mode = ELevelMode::Normal;
  RankingModule::List _rows;
  int _ownLine = -1;
  Life _refresh;
  Bound<Object> rewardIcon, tabRoot, page, search, news, selfRoot;
  Bound<Clips> chest, teddy;
  Bound<Image> closed, opened, newsSign;
  Bound<RedTipsView> rewardRedView;
  std::vector<Bound<Toggle>> tabs;  // by mode
  Bound<Text> newsText;
  Bound<RecycleList> list;
  Bound<RankingListItem> selfItem;
};
EXPORT_CLASS(UIRanking)
