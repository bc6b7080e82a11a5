#pragma once
#include <string>
#include <string_view>

#include "engine/OrderedMap.h"

namespace Korvo {
// Links from outside that lead into the game: "type=custom-value=gift7". One of type "custom" leaves its value in the
// profile and tells it as CODE_LINK_VALUE, one of type "event" is only told to analytics.
class KVDeepLinkNew {
 public:
  static void Init();
  static OrderedMap<std::string, std::string> GetDeeplinkParameter(std::string_view link);
};
}  // namespace Korvo
