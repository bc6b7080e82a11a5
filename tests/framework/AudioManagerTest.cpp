#include "framework/AudioManager.h"

#include <gtest/gtest.h>

#include "config/Texts.h"
#include "framework/SettingModule.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"
#include "tests/support/KeepTables.h"

namespace {
class AudioManagerTest : public testing::Test {
 protected:
  void SetUp() override {
    OpenContent();
    Sound::ListenOnly();
  }
  void TearDown() override { Sound::Close(); }
  // The loudest moment of the next tenth of a second.
  static float Hear() {
    std::vector<float> heard(Sound::RATE / 5);
    Sound::Mix(heard);
    return std::abs(
        *std::max_element(heard.begin(), heard.end(), [](float a, float b) { return std::abs(a) < std::abs(b); }));
  }
  static void Quiet() {
    for (int i = 0; i < 50; ++i) Hear();
  }
  Game game;
};

TEST_F(AudioManagerTest, MusicGoesOnUntilThereIsOther) {
  AudioManager::PlayMusic("hearth");
  for (int i = 0; i < 10; ++i) Hear();
  const float before = Hear();
  AudioManager::PlayMusic("hearth");
  EXPECT_GT(Hear(), before * .1f) << "it did not begin again from silence";
  SettingModule::Instance().SetMusicState(0);
  Hear();
  EXPECT_EQ(Hear(), 0);
  AudioManager::PlayMusic("meadow");
  EXPECT_EQ(Hear(), 0);
  SettingModule::Instance().SetMusicState(100);
  EXPECT_GT(Hear(), 0) << "switched on it plays what was wanted last";
  SettingModule::Instance().SetMusicState(0);
  game.Restart();
  AudioManager::PlayMusic("meadow");
  Quiet();
  EXPECT_EQ(Hear(), 0) << "off is off after a restart as well";
  SettingModule::Instance().SetMusicState(100);
  AudioManager::StopMusic();
  Quiet();
  EXPECT_EQ(Hear(), 0);
}

TEST_F(AudioManagerTest, EachPieceGoesOnWhereItStopped) {
  const auto listen = [](float seconds) {
    std::vector<float> heard(static_cast<std::size_t>(seconds * Sound::RATE) * 2);
    Sound::Mix(heard);
    return heard;
  };
  AudioManager::PlayMusic("tidepool");
  listen(4);
  const std::vector<float> uncut = listen(2);
  listen(3);
  AudioManager::StopMusic();
  listen(1);

  game.Restart();  // everything from its beginning again
  const KeepTables<AudioConfig, LevelMusicConfig> keep;
  AudioConfig::Instance().Load();
  LevelMusicConfig::Instance().Load();
  AudioManager::PlayMusic("tidepool");
  listen(4);
  AudioManager::PlayAudio(AudioManager::LevelMusic(22).Battle);
  listen(3);
  AudioManager::PlayAudio(22);
  listen(1);  // one fades into the other
  const std::vector<float> goesOn = listen(1);
  float most = 0;
  for (std::size_t i = 0; i < goesOn.size(); ++i)
    most = std::max(most, std::abs(goesOn[i] - .6f * uncut[i + 2 * Sound::RATE]));
  EXPECT_LT(most, .001f);

  AudioManager::PlayFanfare(EAudio::SettleWin);
  listen(.2f);
  EXPECT_GT(Hear(), 0);
  listen(20);
  EXPECT_EQ(Hear(), 0) << "the music went before it and stays away";
}

TEST_F(AudioManagerTest, ASoundWaitsForItsInterval) {
  const auto play = [] {
    AudioManager::PlaySound("click", .5f);
    const float heard = Hear();
    Quiet();
    return heard > 0;
  };
  EXPECT_TRUE(play());
  game.Run(.4f);
  EXPECT_FALSE(play());
  game.Run(.2f);
  EXPECT_TRUE(play());
}

TEST_F(AudioManagerTest, TheLastSoundCanBeCut) {
  AudioManager::PlaySound("revive", 0, false, 2);
  Hear();
  AudioManager::PlaySound("click", 0, false, 3);
  for (int i = 0; i < 6; ++i) Hear();
  EXPECT_GT(Hear(), 0);
  AudioManager::PlaySound("click", 0, true, 2);
  for (int i = 0; i < 6; ++i) Hear();
  EXPECT_EQ(Hear(), 0) << "the revival would still ring";
  AudioManager::PlaySound("revive", 0, false, 4);
  AudioManager::StopSound();
  Hear();
  EXPECT_EQ(Hear(), 0);
}

TEST_F(AudioManagerTest, LoopsAreStoppedByNumber) {
  for (int i = 0; i < 3; ++i) EXPECT_EQ(AudioManager::PlayLoopSound("tornado"), i);
  AudioManager::StopLoop(1);
  EXPECT_EQ(AudioManager::PlayLoopSound("tornado"), 1);
  AudioManager::StopLoop(7);
  AudioManager::StopLoop();
  Quiet();
  EXPECT_EQ(Hear(), 0);

  SettingModule::Instance().SetSoundState(0);
  EXPECT_FALSE(AudioManager::PlayLoopSound("tornado"));
  AudioManager::PlaySound("click");
  EXPECT_EQ(Hear(), 0);
}
}  // namespace
