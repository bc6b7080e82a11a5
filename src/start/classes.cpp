#include "start/classes.h"

#include "engine/Object.h"

// The tables of all folders, each in its classes.cpp.
std::span<const ClassEntry> FrameworkClasses();
std::span<const ClassEntry> BattleClasses();
std::span<const ClassEntry> BattleWindowClasses();
std::span<const ClassEntry> MenuClasses();
std::span<const ClassEntry> ServicesClasses();
std::span<const ClassEntry> TutorialClasses();

constexpr ClassEntry START_CLASSES[] = {Class<class UILoading>};

void RegisterGameClasses() {
  for (const auto& folder : {FrameworkClasses(), BattleClasses(), BattleWindowClasses(), MenuClasses(),
                             ServicesClasses(), TutorialClasses(), std::span<const ClassEntry>(START_CLASSES)})
    RegisterClasses(folder);
}
