/*
 * Plays sounds and measures what comes out of the mixer instead of sending it to a device. Until a
 * test opens a device, time passes only as far as Hear takes samples. A bare call to it therefore
 * lets a fade or a clip run on, and the order and length of these calls decide what the next one
 * measures. Loudness makes one number of the samples, to be compared with silence or with another
 * stretch of sound.
 */
#include "engine/Sound.h"

#include <SDL_timer.h>
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "engine/Engine.h"
#include "engine/Pack.h"
#include "tests/support/Content.h"
#include "tests/support/ExpectLog.h"

namespace {
// Hears what a loudspeaker would.
class SoundTest : public testing::Test {
 protected:
  void SetUp() override {
    OpenContent();
    Sound::ListenOnly();
  }
  void TearDown() override { Sound::Close(); }

  static std::vector<float> Hear(float seconds) {
    // Each moment has two values, left and right, so a second takes 2 * RATE of them.
    std::vector<float> all(static_cast<std::size_t>(seconds * Sound::RATE) * 2);
    for (std::size_t at = 0; at < all.size(); at += 2048)  // in pieces, as a device asks
      Sound::Mix(std::span(all).subspan(at, std::min<std::size_t>(2048, all.size() - at)));
    return all;
  }
  // The root of the mean square over both channels: half the volume gives half the number. Silence
  // at the end lowers the mean, so stretches to be compared should be equally long.
  static float Loudness(const std::vector<float>& heard) {
    double sum = 0;
    for (float value : heard) sum += value * value;
    return static_cast<float>(std::sqrt(sum / static_cast<double>(heard.size())));
  }
  static float Loudness(float seconds) { return Loudness(Hear(seconds)); }
  SoundSource source{1};
};

TEST_F(SoundTest, PlaysOnceOrForEver) {
  EXPECT_EQ(Loudness(.1f), 0);
  source.Play("click");
  EXPECT_TRUE(source.IsPlaying());
  EXPECT_GT(Loudness(.05f), .01f);
  Hear(1);
  EXPECT_FALSE(source.IsPlaying());
  EXPECT_EQ(Loudness(.1f), 0);

  source.Play("tornado", true);
  Hear(20);
  EXPECT_TRUE(source.IsPlaying());
  EXPECT_GT(Loudness(1), .01f);
  source.Stop();
  Hear(.01f);
  EXPECT_EQ(Loudness(.1f), 0);
  EXPECT_EQ(source.Clip(), "");
}

TEST_F(SoundTest, TurnsVolumesAndPitches) {
  const auto play = [&](float volume, float pitch) {
    source.PlayOnce("merge_0", volume, pitch);
    return Hear(2);
  };
  const std::vector<float> usual = play(1, 1);
  EXPECT_NEAR(Loudness(play(.5f, 1)) / Loudness(usual), .5f, .01f);
  // Finds the place just behind the last value that is not zero, so a clip has to end within the
  // two seconds heard.
  const auto length = [](const std::vector<float>& heard) {
    std::size_t end = heard.size();
    while (end > 0 && heard[end - 1] == 0) --end;
    return static_cast<float>(end);
  };
  EXPECT_NEAR(length(play(1, 2)) / length(usual), .5f, .01f);
  // -20 decibels are a factor of 10^(-20/20) = .1.
  Sound::SetGain(1, -20);
  EXPECT_NEAR(Loudness(play(1, 1)) / Loudness(usual), .1f, .01f);
  Sound::SetGain(1, 0);
  source.SetVolume(.25f);
  EXPECT_NEAR(Loudness(play(1, 1)) / Loudness(usual), .25f, .01f);
}

TEST_F(SoundTest, OnePieceGivesWayToTheNext) {
  source.Play("meadow", true);
  Hear(5);
  source.Play("hearth", true, .5f);
  EXPECT_EQ(source.Clip(), "hearth");
  EXPECT_GT(Loudness(.1f), .02f) << "no gap between them";
  // With the .1 before it, the second piece has now run for .6 seconds. The lone source below gets
  // the same .6, so both stretches cover the same second of the piece.
  Hear(.5f);
  // Now only the second one is heard: alone it sounds the same.
  const std::vector<float> after = Hear(1);
  SoundSource alone(1);
  source.Stop();
  Hear(.1f);
  alone.Play("hearth", true);
  Hear(.6f);
  EXPECT_NEAR(Loudness(Hear(1)), Loudness(after), .001f);
}

TEST_F(SoundTest, ASourceSwitchedOnBeginsAnew) {
  source.Play("meadow", true);
  const std::vector<float> start = Hear(1);
  Hear(3);
  source.SetEnabled(false);
  Hear(.1f);
  EXPECT_FALSE(source.IsPlaying());
  EXPECT_EQ(Loudness(.5f), 0);
  // What is asked for while the source is off is dropped. If it came later, the exact comparison
  // at the end would fail.
  source.PlayOnce("click");
  EXPECT_EQ(Loudness(.5f), 0);
  source.SetEnabled(true);
  EXPECT_TRUE(source.IsPlaying());
  EXPECT_EQ(Hear(1), start);
}

// A phone begins to play while most music is still on its way.
TEST_F(SoundTest, WhatWasAskedForTooEarlyBeginsWhenItComes) {
  const std::span<const std::byte> found = GamePack().Find("music/boss");
  // A copy, because the span does not own its bytes and the pack is opened anew below.
  const std::vector<std::byte> tune(found.begin(), found.end());
  const std::string folder = testing::TempDir(), later = "late.pack music/late music/never_wanted\n";
  const auto* text = reinterpret_cast<const std::byte*>(later.data());
  ASSERT_EQ(WritePack(folder + "first.pack", {{std::string(Pack::LATER), {text, text + later.size()}}}), "");
  ASSERT_EQ(WritePack(folder + "late.pack", {{"music/late", tune}, {"music/never_wanted", tune}}), "");
  ASSERT_EQ(GamePack().Open(folder + "first.pack"), "");

  SoundSource other(1);
  source.Play("late", true);
  source.PlayOnce("late");
  // Stopped before its music has come, so it must not begin when the pack arrives.
  other.Play("never_wanted", true);
  other.Stop();
  EXPECT_EQ(Loudness(.1f), 0);
  EXPECT_EQ(source.Clip(), "late");
  ASSERT_EQ(Engine::AddContent(GamePack().NextPart()), "");
  EXPECT_TRUE(source.IsPlaying());
  EXPECT_FALSE(other.IsPlaying());
  Hear(1);
  EXPECT_GT(Loudness(1), .01f);
}

TEST_F(SoundTest, MusicIsSofterUnderAFanfare) {
  source.Play("meadow", true);
  Hear(3);
  const long place = source.Place();
  const std::vector<float> usual = Hear(2);
  // Back to the same place, so that both stretches hold the same music. The fanfare adds nothing
  // of its own at volume 0, but still has to make the music softer.
  source.Play("meadow", true, 0, place);
  SoundSource other(2);
  other.PlayOnce("boss", 0);
  Hear(1);
  const std::vector<float> under = Hear(1);
  // 2 * RATE values are one second, so the later half of the usual stretch is set against the
  // second that was heard under the fanfare.
  EXPECT_NEAR(Loudness(under) / Loudness({usual.begin() + 2 * Sound::RATE, usual.end()}), .5f, .001f);
  Hear(10);
  other.PlayOnce("click", 0);
  source.Play("meadow", true, 0, place);
  EXPECT_NEAR(Loudness(2) / Loudness(usual), 1, .001f) << "not under a plain sound";
}

TEST_F(SoundTest, AHeldGroupGoesOnWhereItWas) {
  source.Play("tornado", true);
  Hear(1);
  Sound::SetHeld(1, true);
  Hear(.5f);
  EXPECT_EQ(Loudness(5), 0);
  EXPECT_TRUE(source.IsPlaying());
  // Switching a source on begins its sound anew, but in a held group it has to stay silent.
  source.SetEnabled(false);
  source.SetEnabled(true);
  EXPECT_EQ(Loudness(.5f), 0) << "the player tries the switches in the pause";
  Sound::SetHeld(1, false);
  const std::vector<float> back = Hear(.5f);
  EXPECT_LT(std::abs(back[0]), .001f) << "it comes softly";
  EXPECT_GT(Loudness({back.end() - 2000, back.end()}), .01f);
  Sound::SetHeld(1, true);
  Hear(.5f);
  source.Stop();
  Sound::SetHeld(1, false);
  EXPECT_LT(Loudness(.5f), .001f) << "what was stopped meanwhile does not come back";
}

TEST_F(SoundTest, ManyTogetherAreNotCut) {
  for (int i = 0; i < 200; ++i) source.PlayOnce("blast_big");
  float most = 0;
  for (float value : Hear(2)) most = std::max(most, std::abs(value));
  // Two hundred equal sounds add up, yet the peak must stay below 1, the full scale, and still be
  // loud.
  EXPECT_LT(most, .9f);
  EXPECT_GT(most, .5f);
}

TEST_F(SoundTest, ADeviceIsNotNeeded) {
  Sound::Close();
  setenv("SDL_AUDIODRIVER", "nothing", true);
  EXPECT_NE(Sound::Open(), "");
  source.PlayOnce("click");
  setenv("SDL_AUDIODRIVER", "dummy", true);  // asks for samples like any other and drops them
  EXPECT_EQ(Sound::Open(), "");
  source.Play("click");
  EXPECT_TRUE(source.IsPlaying());
  // Here the driver asks for the samples in its own time, so the test waits, for 3000 * 10 ms = 30
  // seconds at most.
  for (int i = 0; i < 3000 && source.IsPlaying(); ++i) SDL_Delay(10);
  EXPECT_FALSE(source.IsPlaying());
  unsetenv("SDL_AUDIODRIVER");
}

TEST_F(SoundTest, SilenceIsNoFailure) {
  ExpectLog("there is no sound \"nothing\"");
  source.Play("nothing");
  source.Play("nothing");
  EXPECT_FALSE(source.IsPlaying());
  Sound::Close();
  source.Play("meadow", true);
  EXPECT_TRUE(source.IsPlaying()) << "as far as the game knows";
  source.PlayOnce("click");
  source.Stop();
  EXPECT_FALSE(source.IsPlaying());
}
}  // namespace
