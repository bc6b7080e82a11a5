#pragma once
#include <functional>
#include <span>
#include <string>
#include <vector>

#include "services/base/Table.h"

namespace Korvo {
// What whoever answers sees of the player: whether he has paid, how far he is, and what the game has added.
class KVOAIHelpMgr {
 public:
  static void Init();  // sends them; the chat calls it whenever it opens
  static std::vector<std::string> Tags();
};

// The chat in which somebody helps the player.
class Support {
 public:
  static void Init();

  static void AIHelpOpenRPA(const std::string& process);  // the entry by which he comes
  static void AIHelpLanguage(const std::string& language);
  static void AIHelpAddTags(const std::string& key, const std::string& value);
  static void AIHelpTags(std::span<const std::string> tags);
  static void AIHelpCustomData(const Table& data);
  static void AIHelpUnreadMessageLisetner(std::function<void(int)> heard);
};
}  // namespace Korvo
