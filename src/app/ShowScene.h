#pragma once
#include <string>

// One template in place of all that was shown: a window the way it opens, anything else as it stands.
void ShowScene(const std::string& name);
