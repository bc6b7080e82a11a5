#include "framework/Tavrix.h"

#include <fmt/format.h>

#include "services/base/KVLog.h"

namespace {
void Say(const std::string& text) { Korvo::KVLog::Log_Tavrix(text); }

bool RequireString(const std::string& value, const char* field, const char* caller) {
  const bool isThere = value.find_first_not_of(" \t\r\n") != value.npos;
  if (!isThere) Say(fmt::format("{} failed: {} is empty.", caller, field));
  return isThere;
}
}  // namespace

void Tavrix::AutoRegister() {
  Say("AutoRegister");
  if (!Korvo::KVOTavrixBridge::Instance) Korvo::KVOTavrixBridge::Instance = std::make_unique<Tavrix>();
}

void Tavrix::Init(const Korvo::TavrixConfig* config) {
  if (_isInitialized) return Say("Init skipped: already initialized");
  if (!config) return Say("Init failed: config is null.");
  bool isComplete = true;  // all that is missing is told
  for (const auto& [value, field] : {std::pair(&config->AppId, "AppId"),
                                     {&config->PkgName, "PkgName"},
                                     {&config->CurrentVersion, "CurrentVersion"},
                                     {&config->Store, "Store"},
                                     {&config->RequestUrl, "RequestUrl"},
                                     {&config->RegUrl, "RegUrl"},
                                     {&config->FidUrl, "FidUrl"}})
    isComplete &= RequireString(*value, field, "Init");
  if (!isComplete) return;
  Say("Init skipped outside WebGL runtime.");
  _isInitialized = true;
}

bool Tavrix::EnsureInitialized(const char* caller) const {
  if (!_isInitialized) Say(fmt::format("{} failed: call Init first.", caller));
  return _isInitialized;
}

void Tavrix::TrackEvent(const std::string& eventName, const std::string&) {
  if (EnsureInitialized("TrackEvent") && RequireString(eventName, "eventName", "TrackEvent"))
    Say("TrackEvent skipped outside WebGL runtime.");
}

void Tavrix::SetUserProperties(const std::string&) {
  if (EnsureInitialized("SetUserProperties")) Say("SetUserProperties skipped outside WebGL runtime.");
}
