#include "engine/Toggle.h"
#include "framework/SettingModule.h"

// Music, sounds and vibration, each on or off.
class SoundSwitches final : public Component {
 public:
  void OnEnabled() override {
    const SettingModule& setting = SettingModule::Instance();
    togMusic->SetOn(setting.IsOpenMusic(), false);
    togSound->SetOn(setting.IsOpenSound(), false);
    togVibrate->SetOn(setting.IsOpenVibration(), false);
  }
  void OnMusic(bool on) { SettingModule::Instance().SetMusicState(on ? 100 : 0); }
  void OnSound(bool on) { SettingModule::Instance().SetSoundState(on ? 100 : 0); }
  void OnVibrate(bool on) { SettingModule::Instance().SetVibrationState(on); }

  FIELDS_OF(Component, togMusic, togSound, togVibrate)
  ACTIONS(&SoundSwitches::OnMusic, &SoundSwitches::OnSound, &SoundSwitches::OnVibrate)

 private:
  Bound<Toggle> togMusic, togSound, togVibrate;
};
EXPORT_CLASS(SoundSwitches)
