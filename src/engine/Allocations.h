#pragma once
#include <cstdint>

// How often the program has asked for memory. Counting starts by itself in a program that calls this.
std::uint64_t AllocationCount();
