#pragma once
#include "config/Enums.h"
#include "framework/DataBase.h"
#include "framework/SavedValues.h"

// Sound, music, vibration and the language.
class SettingModule final : public DataBase<SettingModule> {
 public:
  bool IsOpenSound() const { return isOpenSound.Get() > 0; }
  bool IsOpenMusic() const { return isOpenMusic.Get() > 0; }
  bool IsOpenVibration() const { return isOpenVibration.Get(); }
  ELanguageType Language() const { return static_cast<ELanguageType>(language.Get()); }  // None until a text is shown

  void SetSoundState(int volume);
  void SetMusicState(int volume);
  void SetVibrationState(bool on) { isOpenVibration.Set(on); }
  void SetLanguage(ELanguageType value);
  void Init() override;

 private:
  void ChooseLetters() const;  // the same ideographs are written differently

  SerializeInt isOpenSound{"Setting_Sound", 100};
  SerializeInt isOpenMusic{"Setting_Music", 100};
  SerializeBool isOpenVibration{"Setting_Vibration", true};
  SerializeInt language{"Setting_Language", 0};
};
