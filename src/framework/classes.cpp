#include "engine/Object.h"

// Widgets of the framework that templates may name, by alphabet, one line each.
// clang-format off
constexpr ClassEntry FRAMEWORK_CLASSES[] = {
    Class<class CrossWindow>,
    Class<class FloatNumber>,
    Class<class LocalizedText>,
    Class<class MergeNumberView>,
    Class<class PageScrollView>,
    Class<class TimerView>,
    Class<class WindowBase>,
};
// clang-format on

std::span<const ClassEntry> FrameworkClasses() { return FRAMEWORK_CLASSES; }
