#pragma once
// The room engine/: a small 2D engine for phone games: objects and how they are drawn and move, input, sound, text,
// tasks, stored values. It knows nothing of this game.

#include <functional>

#include "engine/Draw.h"

// One frame of everything, 1/60 s. The order never changes:
//   input, the game's own update, components, tweens, tasks, touches of colliders, late updates,
//   what was destroyed goes, layout, tasks that waited for the end of the frame, saved values.
// The draw list is built apart from it, when somebody wants to see or measure the frame.
namespace Engine {
// What the game does before and after all components, in every frame, and right before the saved values are stored.
void SetUpdate(std::function<void()> update, std::function<void()> lateUpdate, std::function<void()> save);

// Colours, pictures, letters and text styles out of the game's pack. False, with a line in the log, if something of it
// is missing; the rest is there.
bool LoadContent();
// The path of the part of the pack that should come next: one with pictures that are missing on the screen, if there
// are such. Empty if all are here.
std::string NextPart();
// Lays another part over the game's pack. What waits for something in it goes on. Empty on success.
std::string AddContent(const std::string& path);

void Frame();
const DrawList& BuildDrawList();

// Ends everything that lives: for tests and for a restart inside the same process.
void Clear();
}  // namespace Engine
