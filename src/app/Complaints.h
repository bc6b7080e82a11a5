#pragma once
#include <string>
#include <string_view>

// Warnings and errors of the log while a script plays. What the script does not expect makes it fail in the end.
namespace Complaints {
void Listen();
bool Take(std::string_view part);  // whether there was one that holds this; it is settled then
std::string Rest();                // all others, a line each
}  // namespace Complaints
