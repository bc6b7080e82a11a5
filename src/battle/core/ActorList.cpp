#include "battle/core/ActorList.h"

#include <memory>

#include "battle/core/ActorBase.h"

namespace {
std::vector<std::unique_ptr<detail::ActorBuffer>>& Free() {
  static auto& free = *new std::vector<std::unique_ptr<detail::ActorBuffer>>;
  return free;
}
}  // namespace

detail::ActorBuffer* detail::TakeActorBuffer() {
  if (Free().empty()) return new ActorBuffer;
  ActorBuffer* buffer = Free().back().release();
  Free().pop_back();
  return buffer;
}

void detail::ReturnActorBuffer(ActorBuffer* buffer) {
  buffer->clear();
  Free().emplace_back(buffer);
}
