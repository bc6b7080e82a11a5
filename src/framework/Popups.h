#pragma once
#include <functional>
#include <string>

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
