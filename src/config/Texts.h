#pragma once
#include "config/Config.h"

struct LanguageCfg {
  std::string key;
  std::string zh, tc, en, de, fr, es, pt, ko, ja;
  FIELDS(key, zh, tc, en, de, fr, es, pt, ko, ja)
};
using LanguageConfig = ConfigTable<LanguageCfg, &LanguageCfg::key>;

struct AudioCfg {
  int key = 0;
  int type = 1;  // 1 an effect, 0 music
  SoundName res;
  int volume = 100;  // hundredths
  int volume_gain = 0;
  int channel = 0;
  int interval = 0;  // at least between two plays, hundredths of a second
  bool stop_last = false;
  FIELDS(key, type, res, volume, volume_gain, channel, interval, stop_last)
};
using AudioConfig = ConfigTable<AudioCfg, &AudioCfg::key>;

// What sounds around the levels with that music. Levels without a row have what stands here.
struct LevelMusicCfg {
  Id<AudioCfg> Music;
  Id<AudioCfg> Menu = EAudio::MusicMain, Building = EAudio::MusicBuilding, Battle = EAudio::MusicBattle;
  Id<AudioCfg> Boss = EAudio::BossComing, Win = EAudio::SettleWin;
  FIELDS(Music, Menu, Building, Battle, Boss, Win)
};
using LevelMusicConfig = ConfigTable<LevelMusicCfg, &LevelMusicCfg::Music>;
