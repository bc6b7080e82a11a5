#pragma once
#include <memory>

// Deletes at the end of the frame: for plain objects whose own function may still be running when they are taken out
// of their list.
namespace detail {
void RetireRaw(void* object, void (*destroy)(void*));
}
template <class T>
void Retire(std::unique_ptr<T> object) {
  if (object) detail::RetireRaw(object.release(), [](void* o) { delete static_cast<T*>(o); });
}
void DeleteRetired();  // the frame loop only
