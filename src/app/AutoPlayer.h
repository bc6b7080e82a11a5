#pragma once
#include "engine/Task.h"

// Plays the running battle for somebody who only wants to see it: merges what can merge, puts every tower where
// it sees most of the road, takes the card in the middle. Ends when the battle does, or when the given wave is to be
// built.
Task<> AutoPlay(int untilWave);
