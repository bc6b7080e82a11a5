#include "engine/Allocations.h"

#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <new>

namespace {
std::atomic<std::uint64_t> count;
[[maybe_unused]] const std::new_handler before = std::set_new_handler(EndWithoutMemory);  // for aligned memory
}  // namespace

std::uint64_t AllocationCount() { return count.load(std::memory_order_relaxed); }

void EndWithoutMemory() {
  std::fputs("There is no memory left.\n", stderr);
  std::abort();
}

// The forms for arrays call these. That without exceptions would as well, but not under the address sanitizer.
void* operator new(std::size_t size, const std::nothrow_t&) noexcept {
  count.fetch_add(1, std::memory_order_relaxed);
  return std::malloc(size ? size : 1);
}
void* operator new(std::size_t size) {
  if (void* memory = operator new(size, std::nothrow)) return memory;
  EndWithoutMemory();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
