#include "config/Activities.h"
#include "engine/ScrollView.h"
#include "engine/ShowRows.h"
#include "framework/WindowBase.h"
#include "ui/parts/RankingListItem.h"
#include "ui/parts/RewardItemView.h"

// The gifts of one rank, or of those from one to another.
class RankingRuleItem final : public Component {
 public:
  void Show(const RankingRewardCfg& config) {
    constexpr const char* FRAMES[] = {"quality/frame_0", "quality/frame_7", "quality/frame_1", "quality/frame_5"};
    const bool isMedal = ShowMedal(*icon, config.Max);
    background->SetSprite(FRAMES[isMedal ? config.Max : 0]);
    rankRange->object->SetActive(!isMedal);
    rankRange->SetText(config.Min == config.Max ? fmt::format("{}", config.Min)
                                                : fmt::format("{}-{}", config.Min, config.Max));
    ShowRows(rewardItemPrefab, ToRewardShow(config.RewardId, config.RewardNum));
  }
  FIELDS_OF(Component, background, icon, rankRange, rewardItemPrefab)

 private:
  Bound<Image> background, icon;
  Bound<Text> rankRange;
  Bound<RewardItemView> rewardItemPrefab;
};
EXPORT_CLASS(RankingRuleItem)

// What each rank of a mode brings, every day.
class UIRankingRulesPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    for (std::size_t i = 0; i < tabs.size(); ++i) tabs[i]->SetOn(i == 0, false);
    RefreshList();
  }
  void OnTabChanged(bool isOn) {
    if (isOn) RefreshList();
  }

  FIELDS_OF(WindowBase, tabs, scroll, listItemPrefab)
  ACTIONS(&UIRankingRulesPop::OnTabChanged)

 private:
  void RefreshList() {
    const ELevelMode mode = ChosenMode(tabs);
    std::vector<const RankingRewardCfg*> rows;
    for (const RankingRewardCfg& row : RankingRewardConfig::GetList())
      if (row.Mode == mode) rows.push_back(&row);
    std::stable_sort(rows.begin(), rows.end(), [](auto* a, auto* b) { return a->Min < b->Min; });
    ShowRows(listItemPrefab, rows, [](RankingRuleItem& item, const RankingRewardCfg* row) { item.Show(*row); });
    scroll->SetNormalized({0, 1});
  }

  std::vector<Bound<Toggle>> tabs;  // by mode
  Bound<ScrollView> scroll;
  Bound<RankingRuleItem> listItemPrefab;
};
EXPORT_CLASS(UIRankingRulesPop)
