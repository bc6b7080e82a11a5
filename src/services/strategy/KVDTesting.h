#pragma once
#include "engine/Fields.h"
#include "engine/Singleton.h"

namespace Korvo {
// What is known of one level, and of all. No test has asked for anything yet, so neither has a member.
struct ABLevel {};
struct ABLevels {
  FIELDS()
};

// The levels of A/B tests that a build brings along in its pack, beside those that the strategy decides about.
class KVDTesting final : public Singleton<KVDTesting> {
 public:
  static constexpr const char *ASSET = "services/ab_levels", *LOCAL = "local", *UNDIFIND = "undefined";
  void getLocalABLevel();

  std::vector<ABLevel> levels;
  std::optional<ABLevels> all;  // absent if there are none
};
}  // namespace Korvo
