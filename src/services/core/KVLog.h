#pragma once
#include <string_view>

namespace Korvo {
// What the services say of themselves, by category, while the device asks for it.
class KVLog {
 public:
  static void Log_Tavrix(std::string_view text);
};
}  // namespace Korvo
