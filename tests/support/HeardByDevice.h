#pragma once
#include <string>
#include <utility>
#include <vector>

#include "services/native/StandIn.h"

// For tests of what the game says to the device.
class HeardByDevice {
 protected:
  void Listen() {
    Korvo::StandIn::Instance().heard = [this](int code, const std::string& msg) { said.emplace_back(code, msg); };
  }
  // What came under that number since the last question; all else is forgotten.
  std::vector<std::string> Said(int code) {
    std::vector<std::string> found;
    for (const auto& [what, msg] : std::exchange(said, {}))
      if (what == code) found.push_back(msg);
    return found;
  }

  std::vector<std::pair<int, std::string>> said;
};
