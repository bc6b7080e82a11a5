#pragma once
#include <string_view>

// Announces a warning or an error that the running test must cause. One that nobody announced fails the test.
void ExpectLog(std::string_view part);
