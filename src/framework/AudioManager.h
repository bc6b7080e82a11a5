#pragma once
#include <optional>

#include "config/Enums.h"
#include "engine/Singleton.h"
#include "engine/Sound.h"

struct LevelMusicCfg;

// Music, five channels of effects, and sounds that go on until somebody stops them and are silent in a pause. Most
// callers play a row of content/tables/Audio.csv. Volumes are shares, gains decibels.
class AudioManager final : public Singleton<AudioManager> {
 public:
  AudioManager();

  static void PlayAudio(int id);
  static void PlayAudio(EAudio audio) { PlayAudio(static_cast<int>(audio)); }
  static void PlayControl(std::string_view clip);  // as its row says, if it has one
  static void ClickSound() { PlayAudio(EAudio::ButtonClick); }

  // Each piece goes on where it stopped.
  static void PlayMusic(std::string_view name, float vol = 1, float gain = 0);
  static void StopMusic();
  static void PlayFanfare(int id);  // the music ends before it
  static void PlayFanfare(EAudio audio) { PlayFanfare(static_cast<int>(audio)); }
  // What sounds around a level with that music.
  static const LevelMusicCfg& LevelMusic(int music);
  // Not again within `interval` seconds of game time; stopLast silences the rest of the channel.
  static void PlaySound(std::string_view name, float interval = 0, bool stopLast = false, int channel = 0,
                        float vol = 1, float gain = 0);
  static void StopSound(int channel = -1);  // -1: all of them
  // Answers what StopLoop wants; nothing if no sound is wanted.
  static std::optional<int> PlayLoopSound(std::string_view audioName, float vol = 1, float gain = 0);
  static void StopLoop(int index = -1);  // -1: all of them

  static void SetAudioSourceEnable(bool isMusic, bool isEnable);
  static void SetAudioSourceVolume(bool isMusic, float v);

 private:
  static constexpr int SOUNDS = 5;
  enum Group { MusicVolume, SoundVolume0, LoopVolume = SoundVolume0 + SOUNDS };
  template <class F>
  void ForSounds(F work);
  void KeepPlace();

  SoundSource asMusic{MusicVolume};
  std::vector<std::unique_ptr<SoundSource>> asSounds, asLoop;
  std::map<std::string, double, std::less<>> dicIntervalTime;
  Life _life;
  std::map<std::string, long, std::less<>> dicMusicPlace;
};
