#pragma once
#include <string_view>

// Announces a line that the running test must write. A warning or an error that nobody announced fails the test.
void ExpectLog(std::string_view part);
