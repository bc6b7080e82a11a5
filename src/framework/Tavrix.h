#pragma once
#include "services/events/KVOITavrix.h"

// The adapter of this build, which runs in no other app: it checks what it is told and sends nothing.
class Tavrix final : public Korvo::KVOITavrix {
 public:
  static void AutoRegister();  // unless there is one

  void Init(const Korvo::TavrixConfig* config) override;
  void TrackEvent(const std::string& eventName, const std::string& propertiesJson) override;
  void SetUserProperties(const std::string& propertiesJson) override;

 private:
  bool EnsureInitialized(const char* caller) const;
  bool _isInitialized = false;
};
