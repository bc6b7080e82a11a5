#pragma once
#include "engine/Task.h"

// What a step of the tutorial points at. A list is shorter if something is not to be had, and has a nullptr for what
// has gone in the meantime.
namespace GuideTargets {
Object* FindRoot(std::string_view name);               // a window that is shown, or an object of the scene
bool IsFree(std::string_view name);                    // the player sees it, and nothing is about to cover it
Task<Object*> Wait(std::string name, double seconds);  // until it is; a pause does not count
Task<std::vector<Object*>> ToClick();                  // at rest, so that their places are final
Task<std::vector<Object*>> ToMove();
}  // namespace GuideTargets
