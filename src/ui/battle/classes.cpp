#include "engine/Object.h"

// The windows and widgets of a battle, by alphabet, one line each.
// clang-format off
constexpr ClassEntry BATTLE_WINDOW_CLASSES[] = {
    Class<class BuildingOperateMask>,
    Class<class UIBuildingOperatePop>,
};
// clang-format on

std::span<const ClassEntry> BattleWindowClasses() { return BATTLE_WINDOW_CLASSES; }
