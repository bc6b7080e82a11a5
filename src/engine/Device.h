#pragma once
#include <string>

// What the phone or the desktop says about itself.
namespace Device {
// The language the player chose for the device, with its country if that is known: "pt-BR". Empty if unknown.
std::string Language();
// Seconds since it was switched on. Goes on while it sleeps, whatever its calendar says.
double Uptime();
// Puts a text where the player can paste it from.
void Copy(const std::string& text);
}  // namespace Device
