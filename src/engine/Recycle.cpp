#include "engine/Recycle.h"

#include <sys/mman.h>

#include <cstdint>
#include <new>
#include <utility>
#include <vector>

// The address sanitizer finds what is used after its end only if memory really goes back.
#if !__has_feature(address_sanitizer)
namespace {
constexpr std::size_t LINE = 64, LARGEST = 1024;  // sizes are rounded up; larger ones are rare
constexpr std::size_t TOGETHER = 64;              // so many of a size lie side by side, in the order they are taken

std::vector<void*>& Free(std::size_t size) {
  static auto* free = new std::vector<void*>[LARGEST / LINE + 1];
  return free[(size + LINE - 1) / LINE];
}

// Out of large pages, where the system has them: what the processor forgets between two frames is also where pages lie.
char* TakeNew(std::size_t size) {
  constexpr std::size_t PAGE = 2 << 20;
  static char *next = nullptr, *end = nullptr;
  if (static_cast<std::size_t>(end - next) < size) {
    next = static_cast<char*>(operator new(PAGE, std::align_val_t(PAGE)));
    end = next + PAGE;
#ifdef MADV_HUGEPAGE
    madvise(next, PAGE, MADV_HUGEPAGE);
#endif
  }
  return std::exchange(next, next + size);
}
}  // namespace

void* Recycle::Take(std::size_t size) {
  if (size > LARGEST) return operator new(size);
  std::vector<void*>& free = Free(size);
  if (free.empty()) {
    const std::size_t step = (size + LINE - 1) / LINE * LINE;
    char* block = TakeNew(step * TOGETHER);
    for (std::size_t i = TOGETHER; i-- > 0;) free.push_back(block + i * step);
  }
  void* memory = free.back();
  free.pop_back();
  return memory;
}

void Recycle::Return(void* memory, std::size_t size) {
  if (size > LARGEST) return operator delete(memory);
  Free(size).push_back(memory);
}
#else
void* Recycle::Take(std::size_t size) { return operator new(size); }
void Recycle::Return(void* memory, std::size_t) { operator delete(memory); }
#endif
