#pragma once
#include <functional>
#include <string>

#include "engine/OrderedMap.h"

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
// the player finds what he lacks.
class UICostBox;
struct CostBoxData {
  std::string TextTips, TextCancel, TextOk;
  std::function<void()> CallbackCancel, CallbackOk;
  OrderedMap<int, int> DicCost;
  int GetWayID = 0;
};
