#pragma once
#include <functional>

class Gpu;
class Script;

// Plays until the player leaves or the script is over, then calls `end`, which answers what main does. A browser asks
// for each picture when it wants one: there main is over long before the game.
int PlayInWindow(Gpu& gpu, Script& script, std::function<int()> end);

// Tells the game what happened to its window.
void ReadInput(Gpu& gpu);
