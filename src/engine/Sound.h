#pragma once
#include <memory>
#include <span>
#include <string>
#include <string_view>

// What is heard. Clips are Ogg files of the pack, "sound/click" and "music/meadow", called by the name without the
// folder. They are decoded when they are first heard and kept: all sounds, and the last two tunes. Without a device all
// of this works and is silent.
namespace Sound {
// Empty on success, otherwise one sentence for the log; the game goes on without sound.
std::string Open();
void Close();
void SetPaused(bool paused);  // while the game is in the background

bool Has(std::string_view clip);  // or will have, once its part of the pack has come
void PlayWhatCame();              // sources whose own clip was still on its way begin now
// Groups are numbers that the game gives to its sources.
void SetGain(int group, float decibels);
void SetHeld(int group, bool held);  // silent, and later it goes on from there

// What the device plays next: left and right in turn, RATE pairs a second. A test that listens calls it after
// ListenOnly instead of a device.
constexpr int RATE = 44100;
void Mix(std::span<float> stereo);
void ListenOnly();
}  // namespace Sound

// Something that sounds: it has one clip of its own and can play others over it.
class SoundSource {
 public:
  explicit SoundSource(int group = 0);
  ~SoundSource();
  SoundSource(const SoundSource&) = delete;

  // The clip plays from its start, if the source is enabled. With `fade` the one before gets quieter for that many
  // seconds while the new one comes. A clip that does not exist is logged once and silent. Music can go on `from` where
  // Place() said it was.
  void Play(std::string_view clip, bool loop = false, float fade = 0, long from = 0);
  void Stop(float fade = 0);  // all that it plays; its clip is forgotten
  bool IsPlaying() const;     // its own clip
  long Place() const;         // pairs of samples since the music's beginning; 0 if it plays none
  const std::string& Clip() const { return _clip; }

  // On top of everything else; a pitch of 2 is an octave higher and half as long. Under music that is played so, the
  // own music of all sources is 6 dB softer.
  void PlayOnce(std::string_view clip, float volume = 1, float pitch = 1);

  void SetVolume(float volume);  // of all that it plays
  // Off: silent. On again its own clip begins anew.
  void SetEnabled(bool on);
  bool IsEnabled() const { return _isEnabled; }

 private:
  friend void Sound::PlayWhatCame();
  int _group;
  float _volume = 1;
  bool _isEnabled = true, _loop = false;
  std::string _clip;
};
