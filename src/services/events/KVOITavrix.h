#pragma once
#include <memory>
#include <string>

namespace Korvo {
// Where the game runs inside another app, that app counts its events. The game hands the services an adapter for it.
struct TavrixConfig {
  std::string AppId, PkgName, CurrentVersion, Store, RequestUrl, RegUrl, FidUrl;
};

class KVOITavrix {
 public:
  virtual ~KVOITavrix() = default;
  virtual void Init(const TavrixConfig* config) = 0;
  virtual void TrackEvent(const std::string& eventName, const std::string& propertiesJson) = 0;
  virtual void SetUserProperties(const std::string& propertiesJson) = 0;
};

struct KVOTavrixBridge {
  inline static std::unique_ptr<KVOITavrix> Instance;  // none until the game registers one
};
}  // namespace Korvo
