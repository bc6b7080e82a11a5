#include "framework/DataBase.h"

const Life* Listeners::Claim(EGameEvent id) {
  for (const auto& [event, life] : _lives)
    if (event == id) return nullptr;
  return _lives.emplace_back(id, std::make_unique<Life>()).second.get();
}

void Listeners::RemoveListener(EGameEvent id) {
  std::erase_if(_lives, [id](const auto& entry) { return entry.first == id; });
}
