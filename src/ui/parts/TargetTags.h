#pragma once
#include <algorithm>

#include "config/Enums.h"
#include "engine/Object.h"

// Whom a tower reaches: on the ground, in the air.
class TargetTags final : public Component {
 public:
  void Show(const std::vector<EEnemyType>& types) {
    const auto has = [&](EEnemyType type) { return std::find(types.begin(), types.end(), type) != types.end(); };
    object->SetActive(!types.empty());
    land->SetActive(has(EEnemyType::Ground));
    air->SetActive(has(EEnemyType::Fly));
  }
  FIELDS_OF(Component, land, air)

 private:
  Bound<Object> land, air;
};
