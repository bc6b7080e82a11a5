#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/OrderedMap.h"
#include "player/RewardShow.h"

// What the pop-ups are opened with that everybody uses:
//
//   UIManager::OpenPop<UIMessageBox>(MessageBoxData{.TextTitle = title, .TextOk = ok, .CallbackOk = [this] { Buy();
//   }});

// All texts as the player reads them. A button without a label is not there, a callback may be missing.
class UIMessageBox;
struct MessageBoxData {
  std::string TextTitle, TextContent, TextCancel, TextOk;
  std::function<void()> CallbackCancel, CallbackOk;
};

// Asks before it takes a price out of the bag, and calls back when that is paid. With a GetWayID it shows instead where
// the player finds what he lacks. Who asks often gives a CallbackSkip, which hears whether he may not ask again today.
class UICostBox;
struct CostBoxData {
  std::string TextTips, TextCancel, TextOk;
  std::function<void()> CallbackCancel, CallbackOk;
  OrderedMap<int, int> DicCost;
  int GetWayID = 0;
  std::function<void(bool)> CallbackSkip;
};

// A bubble above or below something that was touched: props, lines of text, or both. It is opened with this, the place
// in the interface's world, and an EArrowType, which is Top if it is missing.
class UITipsPop;
enum class EArrowType { Top, Bottom, Hide };  // where the bubble stands
struct TipsData {
  std::string Title;
  std::vector<RewardShow> ListReward;
  std::vector<std::string> ListTips;
};
