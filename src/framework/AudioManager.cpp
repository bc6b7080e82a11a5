#include "framework/AudioManager.h"

#include "config/Texts.h"
#include "engine/Random.h"
#include "engine/Time.h"
#include "framework/GameEvents.h"
#include "framework/SettingModule.h"

namespace {
constexpr float CROSS_FADE = .8f, BEFORE_FANFARE = .15f, LOOP_FADE = .2f;
// What is heard often would be tiring if it always sounded the same.
constexpr int PITCHES = 2;  // higher, and as many lower
constexpr float PITCH = .025f;
}  // namespace

AudioManager::AudioManager() {
  for (int i = 0; i < SOUNDS; ++i) asSounds.push_back(std::make_unique<SoundSource>(SoundVolume0 + i));
  const auto follow = [] {
    SetAudioSourceEnable(false, SettingModule::Instance().IsOpenSound());
    SetAudioSourceEnable(true, SettingModule::Instance().IsOpenMusic());
  };
  follow();
  GlobalEvent::AddEvent<EGameEvent::SoundChange>(_life, follow);
  // What makes them stands still in a pause.
  GlobalEvent::AddEvent<EGameEvent::Update>(_life, [] { Sound::SetHeld(LoopVolume, GameTime::IsPaused()); });
}

void AudioManager::PlayAudio(int id) {
  const AudioCfg* row = AudioConfig::Get(id);
  if (!row || row->res.empty()) return;
  const float volume = static_cast<float>(row->volume) * .01f, gain = static_cast<float>(row->volume_gain);
  if (row->type == 1)
    PlaySound(row->res, static_cast<float>(row->interval) * .01f, row->stop_last, row->channel, volume, gain);
  else if (row->type == 0)
    PlayMusic(row->res, volume, gain);
}

void AudioManager::PlayControl(std::string_view clip) {
  for (const AudioCfg& row : AudioConfig::GetList())
    if (row.res == clip) return PlayAudio(row.key);
  PlaySound(clip);
}

void AudioManager::PlayMusic(std::string_view name, float vol, float gain) {
  AudioManager& self = Instance();
  SoundSource& music = self.asMusic;
  if (name.empty() || (music.Clip() == name && music.IsPlaying())) return;
  self.KeepPlace();
  Sound::SetGain(MusicVolume, gain);
  const auto place = self.dicMusicPlace.find(name);
  music.Play(name, true, CROSS_FADE, place == self.dicMusicPlace.end() ? 0 : place->second);
  music.SetVolume(vol);
}
void AudioManager::KeepPlace() {
  if (asMusic.IsPlaying()) dicMusicPlace[asMusic.Clip()] = asMusic.Place();
}
void AudioManager::StopMusic() {
  Instance().KeepPlace();
  Instance().asMusic.Stop(CROSS_FADE);
}
void AudioManager::PlayFanfare(int id) {
  Instance().KeepPlace();
  Instance().asMusic.Stop(BEFORE_FANFARE);
  PlayAudio(id);
}

const LevelMusicCfg& AudioManager::LevelMusic(int music) {
  static const LevelMusicCfg usual;
  const LevelMusicCfg* row = LevelMusicConfig::Get(music);
  return row ? *row : usual;
}

void AudioManager::PlaySound(std::string_view name, float interval, bool stopLast, int channel, float vol, float gain) {
  if (name.empty() || !SettingModule::Instance().IsOpenSound()) return;
  AudioManager& self = Instance();
  if (interval > 0) {
    auto next = self.dicIntervalTime.find(name);
    if (next == self.dicIntervalTime.end()) next = self.dicIntervalTime.emplace(name, 0).first;
    if (GameTime::Now() < next->second) return;
    next->second = GameTime::Now() + interval;
  }
  channel = std::clamp(channel, 0, SOUNDS - 1);
  SoundSource& source = *self.asSounds[static_cast<std::size_t>(channel)];
  if (stopLast) source.Stop();
  Sound::SetGain(SoundVolume0 + channel, gain);
  source.PlayOnce(name, vol,
                  interval > 0 ? 1 + PITCH * static_cast<float>(Random::Looks().Int(-PITCHES, PITCHES + 1)) : 1);
}

void AudioManager::StopSound(int channel) {
  auto& all = Instance().asSounds;
  for (int i = 0; i < SOUNDS; ++i)
    if (channel < 0 || channel == i) all[static_cast<std::size_t>(i)]->Stop();
}

std::optional<int> AudioManager::PlayLoopSound(std::string_view audioName, float vol, float gain) {
  if (audioName.empty() || !SettingModule::Instance().IsOpenSound()) return {};
  auto& all = Instance().asLoop;
  int index = static_cast<int>(all.size()) - 1;
  while (index >= 0 && all[static_cast<std::size_t>(index)]->IsPlaying()) --index;
  if (index < 0) {
    index = static_cast<int>(all.size());
    all.push_back(std::make_unique<SoundSource>(LoopVolume));
  }
  Sound::SetGain(LoopVolume, gain);
  SoundSource& source = *all[static_cast<std::size_t>(index)];
  source.Play(audioName, true, LOOP_FADE);
  source.SetVolume(vol);
  return index;
}

void AudioManager::StopLoop(int index) {
  auto& all = Instance().asLoop;
  for (int i = 0; i < static_cast<int>(all.size()); ++i)
    if (index == -1 || index == i) all[static_cast<std::size_t>(i)]->Stop(LOOP_FADE);
}

template <class F>
void AudioManager::ForSounds(F work) {
  for (auto* all : {&asSounds, &asLoop})
    for (auto& source : *all) work(*source);
}
void AudioManager::SetAudioSourceEnable(bool isMusic, bool isEnable) {
  if (isMusic)
    Instance().asMusic.SetEnabled(isEnable);
  else
    Instance().ForSounds([isEnable](SoundSource& source) { source.SetEnabled(isEnable); });
}
void AudioManager::SetAudioSourceVolume(bool isMusic, float v) {
  if (isMusic)
    Instance().asMusic.SetVolume(v);
  else
    Instance().ForSounds([v](SoundSource& source) { source.SetVolume(v); });
}
