#pragma once
#include "engine/Pointer.h"
#include "engine/Task.h"

// A script's finger: `how` is Pointer::Press, Move or Release. In a page it may be a true one, which goes through the
// browser as a player's does.
Task<> Touch(void (*how)(int finger, glm::vec2 at), int finger, glm::vec2 at);
