#pragma once
#include "engine/Store.h"

namespace Korvo {
// Texts of the services by key. They lie beside the game's own values and are stored with them.
class KVStorage {
 public:
  static void SetString(std::string_view key, std::string_view value) {
    if (!key.empty()) GameStore().SetString(key, value);
  }
  static std::string GetString(std::string_view key, std::string_view defaultValue) {
    return GameStore().GetString(key, defaultValue);
  }
};
}  // namespace Korvo
