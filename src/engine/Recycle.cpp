#include "engine/Recycle.h"

#include <cstdint>
#include <new>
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
}  // namespace

void* Recycle::Take(std::size_t size) {
  if (size > LARGEST) return operator new(size);
  std::vector<void*>& free = Free(size);
  if (free.empty()) {
    const std::size_t step = (size + LINE - 1) / LINE * LINE;
    char* block = static_cast<char*>(operator new(step* TOGETHER + LINE));
    block += LINE - reinterpret_cast<std::uintptr_t>(block) % LINE;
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
