#pragma once
#include <string>
#include <vector>

class Object;

// What a thumb does not hit well of the controls below it, as they stand on the screen now.
std::vector<std::string> FindTooSmall(const Object& window);
