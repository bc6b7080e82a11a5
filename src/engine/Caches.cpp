#include "engine/Caches.h"

#include <vector>

// Reads a line of each page, then the next line of each: an order that caches do not foresee and thus keep.
void EmptyCaches() {
  constexpr std::size_t LINE = 64, PAGE = 4096;
  static const std::vector<char> others(OTHERS_MEGABYTES << 20, 1);
  const volatile char* bytes = others.data();
  for (std::size_t line = 0; line < PAGE; line += LINE)
    for (std::size_t at = line; at < others.size(); at += PAGE) static_cast<void>(bytes[at]);
}
