#include "tests/ui/Samples.h"

#include "config/Levels.h"
#include "framework/Popups.h"
#include "framework/UIManager.h"
#include "framework/Util.h"

class MonsterPreviewPopup;
class RewardsShowPop;
class UITowerPop;
class TowerStarInfoPopup;
class UIUnlockPop;

namespace {
const std::vector<RewardShow> REWARDS{{1, 12500}, {2, 340}, {2001, 6}, {2002, 12}, {2003, 4}, {10, 5}};

// Arguments that fill a window, with long texts; by alphabet.
const struct {
  std::string_view window;
  void (*open)();
} SAMPLES[] = {
    {"MonsterPreviewPopup",
     [] {
       std::vector<int> kinds;
       for (const MonsterInfoCfg& row : MonsterInfoConfig::GetList())
         if (kinds.size() < 8) kinds.push_back(row.ID);
       UIManager::OpenPop<MonsterPreviewPopup>(kinds);
     }},
    {"RewardsShowPop",
     [] {
       UIManager::OpenPop<RewardsShowPop>(REWARDS, std::vector{REWARDS[0], REWARDS[1]});
     }},
    {"TowerStarInfoPopup", [] { UIManager::OpenPop<TowerStarInfoPopup>(1); }},
    {"TowerStarInfoPopup", [] { UIManager::OpenPop<TowerStarInfoPopup>(3); }},
    {"UICostBox",
     [] {
       CostBoxData data{.TextTips = Util::GetLocalize("recover_content"),
                        .TextCancel = Util::GetLocalize("btn_cancel"),
                        .TextOk = Util::GetLocalize("btn_buy")};
       data.DicCost[1] = 12500;
       data.DicCost[2] = 340;
       UIManager::OpenPop<UICostBox>(data);
     }},
    {"UICostBox", [] { UIManager::OpenPop<UICostBox>(CostBoxData{.GetWayID = 101}); }},
    {"UIFloatTips", [] { Util::FloatTips("data_restored_tips"); }},
    {"UIMessageBox",
     [] {
       UIManager::OpenPop<UIMessageBox>(MessageBoxData{.TextTitle = Util::GetLocalize("recover_title"),
                                                       .TextContent = Util::GetLocalize("recover_content"),
                                                       .TextCancel = Util::GetLocalize("btn_cancel"),
                                                       .TextOk = Util::GetLocalize("btn_ok")});
     }},
    {"UITipsPop",
     [] {
       UIManager::OpenPop<UITipsPop>(TipsData{.Title = Util::GetLocalize("random_box_title"),
                                              .ListReward = {REWARDS.begin(), REWARDS.begin() + 3},
                                              .ListTips = {Util::GetLocalize("recover_content")}},
                                     glm::vec2(300, 0));
     }},
    {"UITowerPop", [] { UIManager::OpenPop<UITowerPop>(16); }},
    {"UITowerPop", [] { UIManager::OpenPop<UITowerPop>(1); }},
    {"UIUnlockPop",
     [] {
       UIManager::OpenPop<UIUnlockPop>(1, std::vector{124, 201, 301, 701, 1004, 1202});
     }},
    {"UIUnlockPop",
     [] {
       UIManager::OpenPop<UIUnlockPop>(2, std::vector{124, 1009});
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
