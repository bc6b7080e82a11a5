#pragma once
#include <functional>
#include <string>

struct Rect;

// What comes out of the window goes to Pointer, InputField and Screen. Tests and play scripts call these themselves.
namespace Input {
enum class EWindow { Close, Back, Hidden, Shown, FocusLost, FocusGained, Uncovered, GraphicsLost, Help };

// Hands on all that happened since the last call; `tell` hears what concerns the whole program.
void Poll(const std::function<void(EWindow)>& tell);

// On a phone this shows the keyboard, and what lies at that place of the screen stays visible.
void StartText(const Rect& place);
void StopText();
// What stands there, and before which byte he writes: phones correct what is there already.
void ShowText(const std::string& text, std::size_t caret);
}  // namespace Input
