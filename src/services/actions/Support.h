#pragma once
#include <functional>
#include <span>
#include <string>
#include <vector>

#include "engine/OrderedMap.h"
#include "services/base/Table.h"

namespace Korvo {
// The chat in which somebody helps the player, and links from outside that lead into the game.
class Support {
 public:
  static void Init();

  static void AIHelpOpenRPA(const std::string& process);  // with what helps whoever answers: see the tags below
  static void AIHelpLanguage(const std::string& language);
  static void AIHelpAddTags(const std::string& key, const std::string& value);
  static void AIHelpTags(std::span<const std::string> tags);
  static void AIHelpCustomData(const Table& data);
  static void AIHelpUnreadMessageLisetner(std::function<void(int)> heard);
  static std::vector<std::string> TagsOfPlayer();

  // "type=custom-value=gift7"
  static OrderedMap<std::string, std::string> GetDeeplinkParameter(std::string_view link);
};
}  // namespace Korvo
