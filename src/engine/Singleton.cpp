#include "engine/Singleton.h"

namespace {
std::vector<std::shared_ptr<void>>& Owned() {
  static auto& owned = *new std::vector<std::shared_ptr<void>>;
  return owned;
}
}  // namespace

void Singletons::Own(std::shared_ptr<void> object) { Owned().push_back(std::move(object)); }

void Singletons::Clear() {
  while (!Owned().empty()) {
    const std::shared_ptr<void> last = std::move(Owned().back());
    Owned().pop_back();
  }
}
