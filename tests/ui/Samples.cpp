#include "tests/ui/Samples.h"

#include "framework/Popups.h"
#include "framework/UIManager.h"
#include "framework/Util.h"

class UIFloatTips;

namespace {
// Arguments that fill a window, with long texts; by alphabet.
const struct {
  std::string_view window;
  void (*open)();
} SAMPLES[] = {
    {"UIFloatTips", [] { Util::FloatTips("data_restored_tips"); }},
    {"UIMessageBox",
     [] {
       UIManager::OpenPop<UIMessageBox>(MessageBoxData{.TextTitle = Util::GetLocalize("recover_title"),
                                                       .TextContent = Util::GetLocalize("recover_content"),
                                                       .TextCancel = Util::GetLocalize("btn_cancel"),
                                                       .TextOk = Util::GetLocalize("btn_ok")});
     }},
};
}  // namespace

std::vector<std::function<void()>> OpenSamples(std::string_view window) {
  std::vector<std::function<void()>> all{
      [name = std::string(window)] { UIManager::OpenWindowWithOrder(name, EWindowLayer::Popup); }};
  for (const auto& sample : SAMPLES)
    if (sample.window == window) all.emplace_back(sample.open);
  return all;
}
