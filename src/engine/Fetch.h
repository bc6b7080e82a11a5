#pragma once
#include <cstddef>
#include <cstdint>

// Between two frames the processor sleeps or works for others, so the next one finds its caches empty, and waiting for
// memory costs more than the work itself. Long walks therefore fetch what comes some steps later. Nothing else changes:
// the place is never read, and may be gone already or nowhere.
inline void Fetch(const void* place, std::size_t size = 1) {
  constexpr std::size_t LINE = 64;
  const auto from = reinterpret_cast<std::uintptr_t>(place);
  for (std::size_t at = 0; at < size; at += LINE) __builtin_prefetch(reinterpret_cast<const void*>(from + at));
}
