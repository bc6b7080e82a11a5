#include "engine/Object.h"

// The windows and widgets of the menus, by alphabet, one line each.
// clang-format off
constexpr ClassEntry MENU_CLASSES[] = {
    Class<class AttrItem>,
    Class<class AttrList>,
    Class<class BaseCultivateWindow>,
    Class<class BaseUpgradeItem>,
    Class<class ConsumeProp>,
    Class<class CostItem>,
    Class<class GuideMask>,
    Class<class GuideWindow>,
    Class<class HeroItem>,
    Class<class LevelBoxView>,
    Class<class ResourceBar>,
    Class<class RewardItemView>,
    Class<class RewardsShowPop>,
    Class<class TalentItem>,
    Class<class TalentWindow>,
    Class<class TargetTags>,
    Class<class TowerItem>,
    Class<class TowerStarList>,
    Class<class TowerUplevelList>,
    Class<class UIAdCard>,
    Class<class UICollectWindow>,
    Class<class UICostBox>,
    Class<class UIEnjoyPromptPop>,
    Class<class UIFloatTips>,
    Class<class UILanguagePop>,
    Class<class UILevelSettingPop>,
    Class<class UILevelWindow>,
    Class<class UILoading>,
    Class<class UIMainWindow>,
    Class<class UIMessageBox>,
    Class<class UIOfflineRewardPop>,
    Class<class UIRatePop>,
    Class<class UIStaminaChargePop>,
    Class<class UIStoreCard>,
    Class<class UITipsPop>,
    Class<class UITowerPop>,
    Class<class UIUnlockPop>,
    Class<class UIUseNoAdCardPop>,
    Class<class UnlockItemView>,
};
// clang-format on

std::span<const ClassEntry> MenuClasses() { return MENU_CLASSES; }
