#pragma once
#include <string>
#include <vector>

class Object;

// What nobody can read of the texts below it, as they stand on the screen now: cut off, too small, one on another.
std::vector<std::string> FindUnreadable(const Object& window);
