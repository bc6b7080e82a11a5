#pragma once
#include "engine/Singleton.h"
#include "services/strategy/MiniLanguage.h"

namespace Korvo {
// What the strategy may ask of the player, by name, and change: fields of his profile, resources, properties that the
// game set, and what is computed at that moment, such as `days_since_install`. docs/strategy.md lists them.
class KVOPSUserPortrait final : public Singleton<KVOPSUserPortrait> {
 public:
  static constexpr std::string_view GROUP = "state_";  // and the name of a group

  KVOPSUserPortrait();

  int GetUserPortraitByInt(const std::string& key) const;  // 0 if there is no such number, as below
  float GetUserPortraitByFloat(const std::string& key) const;
  std::optional<std::string> GetUserPortraitByStr(const std::string& key) const;  // nothing if there is no such text
  bool Knows(const std::string& key) const;

  void SetUserPortraitByFormat(const std::string& action) { SetUserPortraitByFormat(ParseMath2Dic(action)); }
  void SetUserPortraitByFormat(const Clauses& action);
  void SetUserPortrait(const std::string& key, const std::string& value, ESign sign);

  // Whoever owns a value answers for it.
  OrderedMap<std::string, std::function<int()>> computed;
  std::function<std::string(const std::string& group)> stateOfGroup;
};
}  // namespace Korvo
