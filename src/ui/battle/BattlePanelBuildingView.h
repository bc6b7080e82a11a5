#pragma once
#include "engine/Button.h"
#include "engine/Text.h"
#include "ui/battle/MonsterPreviewPopup.h"

struct WaveCfg;

// The buttons of the building phase: three new offers for Pennies, one more road piece for an ad, the wave, and at each
// hole who will come out of it.
class BattlePanelBuildingView final : public Component {
 public:
  void Show();
  void Hide() { object->SetActive(false); }
  void RefreshCost();
  bool CanRefresh() const;   // for Pennies
  void OnGridStateChange();  // whether any road can still grow

  void OnClickStart();
  void OnClickRefresh();
  void OnClickGetLine();

  void OnCreated() override;
  void OnEnabled() override;
  void OnLateFrame() override;
  FIELDS_OF(Component, monsterPreviewButtons, monsterPreviewPopup, btnStart, btnRefresh, btnGetLine, goRefreshLight,
            textRefreshCost, textRefreshTimes, textGetLineTimes, goLineAd, renew, goRenewLight, btnRenew, textRenewCost,
            autoMerge, towerStars)
  ACTIONS(&BattlePanelBuildingView::OnClickStart, &BattlePanelBuildingView::OnClickRefresh,
          &BattlePanelBuildingView::OnClickGetLine)

  Bound<Button> btnStart, btnRefresh, btnGetLine;
  Bound<Object> renew;  // the only button against a dragon: new offers at any time

 private:
  Task<> BuyLine();
  void RefreshLineTimes();
  void FindComers(const WaveCfg* wave);
  bool Hint();                // what the player has overlooked; true if he was told
  static bool AskForTower();  // whether a tower of his shall go; true if he was asked

  Bound<Text> textRefreshCost, textRefreshTimes, textGetLineTimes;
  std::vector<Bound<Button>> monsterPreviewButtons;
  Bound<Object> goLineAd, goRefreshLight, goRenewLight;  // the latter two: there are Pennies for new offers
  Bound<Button> btnRenew;
  Bound<Text> textRenewCost;
  Bound<Object> autoMerge, towerStars;
  Bound<MonsterPreviewPopup> monsterPreviewPopup;
  std::vector<glm::vec2> _holes;
  std::array<OrderedMap<int, int>, 2> _comers;  // on each road, by MonsterInfoCfg; no sign where nobody comes
  bool _isRoadEnd = false;
};
