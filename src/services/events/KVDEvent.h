#pragma once
#include "engine/OrderedMap.h"
#include "engine/Singleton.h"

namespace Korvo {
// What analytics hears of the levels. Each event names the level that runs and how often the player was revived in it;
// `extras` are added, and one of them holds in place of the event's own value of that name.
class KVDEvent final : public Singleton<KVDEvent> {
 public:
  using Params = OrderedMap<std::string, std::string>;

  void onLvStart(int lv, const std::string& topic, const std::string& mode, const Params& extras = {});
  void onRestart(int lv, const std::string& topic, const std::string& mode);  // posts nothing
  void onLvRevive(const Params& extras);
  void onLvFailed(const Params& extras);
  void onLvComplete(const Params& extras);
  void onLvQuit(const Params& extras = {});

 private:
  void PostEvent(const char* name, const Params& extras) const;

  int _level = 0, _revives = 0;
  std::string _topic, _mode;
};
}  // namespace Korvo
