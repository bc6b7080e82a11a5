#include "engine/Object.h"

// Widgets of the framework that templates may name, by alphabet, one line each.
// clang-format off
constexpr ClassEntry FRAMEWORK_CLASSES[] = {
    Class<class AutoRotate>,
    Class<class CrossWindow>,
    Class<class FloatNumber>,
    Class<class FrameRate>,
    Class<class GlideAnim>,
    Class<class LocalizedSkeleton>,
    Class<class LocalizedSprite>,
    Class<class LocalizedText>,
    Class<class LocalizedText3d>,
    Class<class MergeNumberView>,
    Class<class PageScrollView>,
    Class<class PictureSortStyle>,
    Class<class RichTextClick>,
    Class<class ShakeAnim>,
    Class<class SpriteFadeAnim>,
    Class<class TimerView>,
    Class<class WindowBase>,
};
// clang-format on

std::span<const ClassEntry> FrameworkClasses() { return FRAMEWORK_CLASSES; }
