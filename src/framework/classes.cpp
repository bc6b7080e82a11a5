#include "framework/classes.h"

#include "engine/Object.h"

// Widgets of the framework that templates may name, by alphabet, one line each.
// clang-format off
constexpr ClassEntry FRAMEWORK_CLASSES[] = {
    Class<class AdButtonProtection>,
    Class<class CrossWindow>,
    Class<class FloatNumber>,
    Class<class LocalizedText>,
    Class<class MergeNumberView>,
    Class<class PageScrollView>,
    Class<class TimerView>,
    Class<class WindowBase>,
};
// clang-format on

// The tables of the other folders, each in its classes.cpp.
std::span<const ClassEntry> BattleClasses();
std::span<const ClassEntry> BattleWindowClasses();
std::span<const ClassEntry> MenuClasses();

void RegisterGameClasses() {
  for (const auto& folder :
       {std::span<const ClassEntry>(FRAMEWORK_CLASSES), BattleClasses(), BattleWindowClasses(), MenuClasses()})
    RegisterClasses(folder);
}
