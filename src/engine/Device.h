#pragma once
#include <string>

#include "engine/Screen.h"

// What the phone or the desktop says about itself.
namespace Device {
// The language the player chose for the device, with its country if that is known: "pt-BR". Empty if unknown.
std::string Language();
// Seconds since it was switched on. Goes on while it sleeps, whatever its calendar says.
double Uptime();
// Seconds of UTC since 1970, by its own clock. Who sets it moves it for this program alone.
double Time();
void SetTime(double time);
// Puts a text where the player can paste it from, and what lies there now.
void Copy(const std::string& text);
std::string Copied();
std::string System();  // "Linux"
int Memory();          // in megabytes; 0 if it does not say
bool HasThreads();     // whether the system starts any more, without which graphics drivers hang
Edges Unsafe();        // what its notch, round corners and bars cover, in pixels of the window
// Shows a page of the net outside the game. Nothing but "http://..." and "https://...".
bool OpenPage(const std::string& address);
}  // namespace Device
