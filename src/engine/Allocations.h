#pragma once
#include <cstdint>

// How often the program has asked for memory. Counting starts by itself in a program that calls this.
std::uint64_t AllocationCount();

// Without memory the game ends as by a kill, which costs nothing. An exception could be caught in the middle of a
// purchase, and half of that would be stored. `operator new` does so by itself.
[[noreturn]] void EndWithoutMemory();
