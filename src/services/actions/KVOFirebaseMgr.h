#pragma once
#include <functional>
#include <map>
#include <string>

#include "engine/Singleton.h"

namespace Korvo {
// The analytics service of the device's maker: events by token, values that it predicts, the address for messages. It
// is reached through the device, or through a module that a build brings along and registers by name in KVUDllInvoke.
class KVOFirebaseMgr final : public Singleton<KVOFirebaseMgr> {
 public:
  void Init();
  void LogEvent(const std::string& event);
  void PostEventSubRenewal(const std::string& name, double value, const std::string& currency);
  struct AdRevenue {
    std::string platform, source, format, unit, currency;
    double value = 0;
  };
  void PostEvnetByRevenuePard(const AdRevenue& revenue);
  std::string GetRemoteConfig(const std::string& key);  // nothing before the service has begun
  int GetHighPurchase();                                // how likely the player is to pay
  std::string GetFCM();

  bool usesModule = false;

 private:
  bool _isReady = false;
};

// Calls into a module by name, with texts; nothing if it has no such entry.
class KVUDllInvoke final : public Singleton<KVUDllInvoke> {
 public:
  using Entry = std::function<std::string(const std::vector<std::string>& arguments)>;
  std::map<std::string, Entry> entries;

  std::string InvokeMethod(const std::string& name, const std::vector<std::string>& arguments = {}) const {
    const auto found = entries.find(name);
    return found == entries.end() ? std::string() : found->second(arguments);
  }
};
}  // namespace Korvo
