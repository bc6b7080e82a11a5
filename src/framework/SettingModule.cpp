#include "framework/SettingModule.h"

#include "framework/Languages.h"

void SettingModule::Init() {
  Log::Info("SettingModule.Init");
  ChooseLetters();
}

void SettingModule::SetSoundState(int volume) {
  isOpenSound.Set(volume);
  GlobalEvent::DispatchEvent<EGameEvent::SoundChange>();
}
void SettingModule::SetMusicState(int volume) {
  isOpenMusic.Set(volume);
  GlobalEvent::DispatchEvent<EGameEvent::SoundChange>();
}

void SettingModule::SetLanguage(ELanguageType value) {
  if (value == Language()) return;
  language.Set(static_cast<int>(value));
  ChooseLetters();
  GlobalEvent::DispatchEvent<EGameEvent::LanguageChange>();
}

void SettingModule::ChooseLetters() const { Fonts::SetForms(LanguageOf(Language()).forms); }

EXPORT_MODULE(SettingModule)
