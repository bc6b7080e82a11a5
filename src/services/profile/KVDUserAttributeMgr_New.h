#pragma once
#include <span>

#include "engine/Singleton.h"
#include "services/base/Table.h"

namespace Korvo {
// Which of the player's attributes have changed since analytics heard of them. Nothing is told before the device is
// ready for it, or ten seconds have passed.
class KVDUserAttributeMgr_New final : public Singleton<KVDUserAttributeMgr_New> {
 public:
  void Init();
  Table GetUserAttribute();                     // the changed ones, which count as told from here on
  static std::span<const char* const> Names();  // of all of them, fields of the profile

 private:
  Life _life;
  bool _isReady = false;
  OrderedMap<std::string, Value> _told;
};
}  // namespace Korvo
