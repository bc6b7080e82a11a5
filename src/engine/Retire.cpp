#include "engine/Retire.h"

#include <vector>

namespace {
struct Retired {
  void* object;
  void (*destroy)(void*);
};
std::vector<Retired>& All() {
  static auto& all = *new std::vector<Retired>;
  return all;
}
}  // namespace

void detail::RetireRaw(void* object, void (*destroy)(void*)) { All().push_back({object, destroy}); }

void DeleteRetired() {
  for (std::size_t i = 0; i < All().size(); ++i) {
    const Retired retired = All()[i];
    retired.destroy(retired.object);
  }
  All().clear();
}
