#pragma once
#include <string>

// Whole files by path.
namespace Files {
std::string Read(const std::string& path);  // empty if there is none
// Makes the folder, too. A kill leaves the file of before or the new one, never half of it.
bool Write(const std::string& path, const std::string& bytes);
}  // namespace Files
