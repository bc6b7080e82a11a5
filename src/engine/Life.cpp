#include "engine/Life.h"

#include <vector>

namespace {
// Both live until the very end of the program: objects with static storage may end after them otherwise.
std::vector<std::uint32_t>& Generations() {
  static auto& all = *new std::vector<std::uint32_t>{1};
  return all;
}
std::vector<std::uint32_t>& FreeSlots() {
  static auto& all = *new std::vector<std::uint32_t>;
  return all;
}
}  // namespace

std::uint32_t* Life::_generations = Generations().data();

Life::Life() {
  auto& free = FreeSlots();
  if (free.empty()) {
    free.push_back(static_cast<std::uint32_t>(Generations().size()));
    Generations().push_back(1);
    _generations = Generations().data();
  }
  _slot = free.back();
  free.pop_back();
}

Life::~Life() {
  End();
  FreeSlots().push_back(_slot);
}

const Life& Life::Forever() {
  static const Life& life = *new Life;
  return life;
}
