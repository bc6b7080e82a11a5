#include "player/SettingModule.h"

void SettingModule::SetLanguage(ELanguageType value) {
  if (value == Language()) return;
  language.Set(static_cast<int>(value));
  GlobalEvent::DispatchEvent<EGameEvent::LanguageChange>();
}
