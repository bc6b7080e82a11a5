#include "engine/Object.h"

constexpr ClassEntry TUTORIAL_CLASSES[] = {
    Class<class GuideMask>,
    Class<class GuideWindow>,
};

std::span<const ClassEntry> TutorialClasses() { return TUTORIAL_CLASSES; }
