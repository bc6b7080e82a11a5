#include <gtest/gtest.h>

#include <fstream>

#include "engine/Sound.h"
#include "pack/Packer.h"
#include "pack/Synth.h"
#include "tests/support/Content.h"

void PackMusic(Packer& packer);
void PackSounds(Packer& packer);

namespace {
namespace fs = std::filesystem;

std::vector<float> Hear(float seconds) {
  std::vector<float> all(static_cast<std::size_t>(seconds * Sound::RATE) * 2);
  Sound::Mix(all);
  return all;
}

class SoundsTest : public testing::Test {
 protected:
  void SetUp() override { fs::create_directories(folder / "content"); }
  void TearDown() override { fs::remove_all(folder); }
  std::string Run(void (*step)(Packer&), const std::string& file, std::string_view text) {
    fs::create_directories((folder / "content" / file).parent_path());
    std::ofstream(folder / "content" / file) << text;
    Packer packer(folder / "content", folder / "packages", folder / "memory");
    step(packer);
    return packer.Write((folder / "out.pack").string());
  }
  fs::path folder = fs::path(testing::TempDir()) / "sounds";
};

TEST_F(SoundsTest, MistakesHaveTheirPlace) {
  struct Case {
    std::string_view sound, problem;
  };
  const Case CASES[] = {
      {"<sound><wood/></sound>", ":1:9: a sound needs a name"},
      {"<sound name='a'/>", ":1:9: nothing is heard of it"},
      {"<sound name='a'><cat/></sound>", ":1:25: nothing sounds like \"cat\""},
      {"<sound name='a' pitch='2'><wood/></sound>", ":1:32: there is no \"pitch\" here"},
      {"<sound name='a'><wood hz='high'/></sound>", ":1:35: \"high\" does not fit"},
      {"<sound name='a'><wood hz='5'/></sound>", ":1:25: is out of range"},
      {"<sound name='a' steps='x'><wood/></sound>", ":1:32: are half tones"},
      {"<sound name='a'><wood/></sound><sound name='a'><tin/></sound>", "a is there twice"},
  };
  for (const Case& c : CASES) {
    SCOPED_TRACE(c.sound);
    const std::string problems = Run(PackSounds, "sounds/a.xml", fmt::format("<sounds>{}</sounds>", c.sound));
    EXPECT_NE(problems.find(c.problem), problems.npos) << problems;
  }
  EXPECT_NE(Run(PackMusic, "music/a.abc", "X:1\nK:C\nV:1\nc4|\n").find("a.abc: needs its measure"), std::string::npos);
}

TEST_F(SoundsTest, ATuneBeginsAgainWhereItsBarsEnd) {
  ASSERT_EQ(
      Run(PackMusic, "music/tune.abc", "X:1\nM:2/4\nL:1/8\nQ:1/4=120\nK:C\nV:1\n%%MIDI program 12\nc4 | g2 z2 |\n"),
      "");
  ASSERT_EQ(GamePack().Open((folder / "out.pack").string()), "");
  Sound::ListenOnly();
  SoundSource source;
  source.Play("tune", true);
  Hear(4);  // two bars take two seconds
  const std::vector<float> first = Hear(2), second = Hear(2);
  float most = 0, difference = 0;
  for (std::size_t i = 0; i < first.size(); ++i) {
    most = std::max(most, std::abs(first[i]));
    difference = std::max(difference, std::abs(first[i] - second[i]));
  }
  EXPECT_GT(most, .05f);
  EXPECT_LT(difference, most / 50);
  Sound::Close();
  OpenContent();
}

TEST(Synth, ALoopHasNoJoint) {
  Synth::Recipe recipe{
      .layers = {{.kind = Synth::EKind::Noise, .seconds = 2, .hz = {300}, .steady = true}}, .room = 0, .loop = true};
  const Synth::Samples loop = Synth::Render(recipe);
  float step = 0;
  for (std::size_t i = 1; i < loop.size(); ++i) step = std::max(step, std::abs(loop[i] - loop[i - 1]));
  EXPECT_LE(std::abs(loop.front() - loop.back()), step);
}

// Whoever adds a sound hears here that it does not fit the others.
TEST(Sounds, SuitEachOther) {
  OpenContent();
  Sound::ListenOnly();
  SoundSource source;
  for (std::string_view entry : GamePack().Names("sound/")) {
    SCOPED_TRACE(entry);
    source.PlayOnce(entry.substr(6));
    std::vector<float> heard = Hear(5);
    EXPECT_LT(std::abs(heard[0]), .1f) << "begins with a crack";
    float most = 0;
    for (float value : heard) most = std::max(most, std::abs(value));
    EXPECT_LT(most, .9f);
    Synth::Samples one;
    for (std::size_t i = 0; i < heard.size(); i += 2) one.push_back(heard[i]);
    const float loudness = Synth::Loudness({one}, .2f);
    EXPECT_GT(loudness, -26);
    EXPECT_LT(loudness, -16);
    EXPECT_EQ(heard.back(), 0) << "is longer than five seconds";
  }
  Sound::Close();
}
}  // namespace
