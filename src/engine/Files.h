#pragma once
#include <string>

// Whole files by path.
namespace Files {
std::string Read(const std::string& path);  // empty if there is none
// Makes the folder, too. A kill leaves the file of before or the new one, never half of it.
bool Write(const std::string& path, const std::string& bytes);
bool Rename(const std::string& from, const std::string& to);

// Write and Rename call it: what this system needs so that a file, or that it is gone, outlives the game.
void Keep(const std::string& path);
}  // namespace Files
