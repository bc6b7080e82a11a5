#include "engine/Recycle.h"

#include <new>
#include <vector>

// The address sanitizer finds what is used after its end only if memory really goes back.
#if !__has_feature(address_sanitizer)
namespace {
constexpr std::size_t STEP = 64, LARGEST = 1024;  // sizes are rounded up; larger ones are rare

std::vector<void*>& Free(std::size_t size) {
  static auto* free = new std::vector<void*>[LARGEST / STEP + 1];
  return free[(size + STEP - 1) / STEP];
}
}  // namespace

void* Recycle::Take(std::size_t size) {
  if (size > LARGEST) return operator new(size);
  std::vector<void*>& free = Free(size);
  if (free.empty()) return operator new((size + STEP - 1) / STEP * STEP);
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
