#pragma once
#include <string>

namespace Korvo {
// A word for testers that rises and fades.
class KVHinit {
 public:
  static void ShowUI(const std::string& text);
};
}  // namespace Korvo
