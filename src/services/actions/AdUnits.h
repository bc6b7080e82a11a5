#pragma once
#include <string>

namespace Korvo {
// Which ad units are worth asking in the player's country: the studio sends a list, the device gets what applies.
class AdUnits {
 public:
  static void InitMultiAdUnits();
  static void AdMaxMultiAdUnits(const std::string& units);  // JSON, for whoever mediates
  static std::string UTGetMultiAdUnitsVersion();            // of the list that was applied
};
}  // namespace Korvo
