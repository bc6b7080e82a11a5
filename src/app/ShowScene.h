#pragma once
#include <functional>
#include <string>

#include "engine/Task.h"

// One template in place of all that was shown: a window the way it opens, anything else as it stands.
void ShowScene(const std::string& name);
// A battle in place of all that runs, without lessons; over when the player may build. `prepare` may change tables: it
// is called when nobody fights.
Task<> BeginBattle(int level, std::function<void()> prepare = {});
