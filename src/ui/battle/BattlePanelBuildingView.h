#pragma once
#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/Text.h"

// The buttons of the building phase: three new offers for Pennies, one more road piece for an ad, and the wave.
class BattlePanelBuildingView final : public Component {
 public:
  void Show();
  void Hide() { object->SetActive(false); }
  void RefreshCost();
  void OnGridStateChange();  // whether any road can still grow

  void OnClickStart();
  void OnClickRefresh();
  void OnClickGetLine();

  FIELDS_OF(Component, btnStart, btnRefresh, btnGetLine, textRefreshCost, textRefreshTimes, textGetLineTimes)
  ACTIONS(&BattlePanelBuildingView::OnClickStart, &BattlePanelBuildingView::OnClickRefresh,
          &BattlePanelBuildingView::OnClickGetLine)

  Bound<Button> btnStart, btnRefresh, btnGetLine;

 private:
  void RefreshLineTimes();
  bool Hint();  // what the player has overlooked; true if he was told

  Bound<Text> textRefreshCost, textRefreshTimes, textGetLineTimes;
  bool _isRoadEnd = false;
};
