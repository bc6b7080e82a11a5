#include "engine/Object.h"

// The windows and widgets of the menus, by alphabet, one line each.
// clang-format off
constexpr ClassEntry MENU_CLASSES[] = {
    Class<class RewardItemView>,
    Class<class TargetTags>,
    Class<class UIFloatTips>,
    Class<class UIMessageBox>,
};
// clang-format on

std::span<const ClassEntry> MenuClasses() { return MENU_CLASSES; }
