#pragma once
#include <functional>
#include <string>
#include <vector>

class Gpu;
class Script;

// Seconds for which our loading picture is seen, however fast the game is there. A page has shown it before.
extern const float GLIMPSE;

// Both play until the player leaves or the script is over, then call `end`, which answers what main does. A browser
// asks for each picture when it wants one: there main is over long before the game.
int PlayInWindow(Gpu& gpu, Script& script, std::function<int()> end);
// As fast as the machine allows; `frame` plays the next one.
int PlayOffscreen(Script& script, std::function<void()> frame, std::function<int()> end);

// Ends the program as it stands: nothing is closed, flushed or told. Another one begins with these words.
void Restart(std::vector<std::string> words);

// Tells the game what happened to its window.
void ReadInput(Gpu& gpu);
