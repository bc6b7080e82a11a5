#pragma once
#include <cstddef>

// Memory for what comes and goes many times a second, such as tasks and hits, and for objects, which lie side by side
// in it. It is kept and used again, so that a long fight asks the system for none. The main thread only.
namespace Recycle {
void* Take(std::size_t size);
void Return(void* memory, std::size_t size);

// For containers and shared pointers:
//   std::allocate_shared<Attribute>(Recycle::Allocator<Attribute>());
template <class T>
struct Allocator {
  using value_type = T;
  Allocator() = default;
  template <class U>
  Allocator(const Allocator<U>&) {}
  T* allocate(std::size_t count) { return static_cast<T*>(Take(count * sizeof(T))); }
  void deallocate(T* memory, std::size_t count) { Return(memory, count * sizeof(T)); }
  template <class U>
  bool operator==(const Allocator<U>&) const {
    return true;
  }
};
}  // namespace Recycle
