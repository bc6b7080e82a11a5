#pragma once
#include <functional>
#include <string_view>
#include <vector>

// Opens a window without arguments, and with those of its sample if Samples.cpp has one.
std::vector<std::function<void()>> OpenSamples(std::string_view window);
