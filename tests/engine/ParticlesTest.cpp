/*
 * Makes effects from a template with the attributes under test, runs whole engine frames and
 * checks how many particles live and where they are drawn. Sixty frames make one second, so times
 * in the markup turn into frames by that factor. Look builds a draw list without moving time on,
 * which lets a test compare the screen before and after a change.
 */
#include "engine/Particles.h"

#include <gtest/gtest.h>

#include <glm/geometric.hpp>

#include "engine/Engine.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "tests/support/Content.h"

namespace {
class ParticlesTest : public testing::Test {
 protected:
  void SetUp() override { OpenContent(); }
  void TearDown() override {
    Engine::Clear();
    ForgetTemplates();
    EXPECT_EQ(Particles::OnScreen(), 0) << "whoever goes takes his particles along";
  }
  // An effect in the middle of a screen on which a unit is a hundred wide.
  Particles* Make(std::string_view attributes) {
    // The screen is 1280 high, so half of it, 640, shown as 6.4 units gives 100 for each. The name
    // is the same at each call, and the newest attributes count.
    AddTemplate("effect", fmt::format(R"(<Node><Camera halfHeight="6.4"/><Particles sprite="battle/disc" {}/></Node>)",
                                      attributes));
    return Instantiate("effect")->GetBelow<Particles>();
  }
  static void Run(int frames) {
    while (frames-- > 0) Engine::Frame();
  }
  // Middles and widths on the screen, from its middle.
  struct Seen {
    glm::vec2 at;
    float width;
  };
  static std::vector<Seen> Look() {
    std::vector<Seen> all;
    for (const Quad& quad : Engine::BuildDrawList().Quads())
      all.push_back({(quad.at[0] + quad.at[2]) * .5f - glm::vec2(360, 640), glm::distance(quad.at[0], quad.at[1])});
    return all;
  }
};

TEST_F(ParticlesTest, ComeAndGo) {
  Particles* burst = Make(R"(burst="6" life=".5" delay=".1")");
  EXPECT_EQ(burst->Count(), 0u);
  // The delay of .1 ends after 6 frames and the life of .5 about 30 later, so 10 frames show the
  // burst and 40 are past it.
  Run(10);
  EXPECT_EQ(burst->Count(), 6u);
  Run(30);
  EXPECT_EQ(burst->Count(), 0u);
  EXPECT_FALSE(burst->IsPlaying());
  burst->object->SetActive(false);
  burst->object->SetActive(true);
  Run(10);
  EXPECT_EQ(burst->Count(), 6u) << "shown again it begins again";

  Particles* stream = Make(R"(rate="30" seconds="1" life=".5")");
  Run(60);
  // At 30 a second and half a second of life, 15 are there at once. The last ones, born at the end
  // of the first second, are gone after 90 frames.
  EXPECT_NEAR(static_cast<double>(stream->Count()), 15, 1);
  Run(31);
  EXPECT_FALSE(stream->IsPlaying());

  Particles* snow = Make(R"(rate="20" life="1" prewarm="true")");
  // Counted before any frame has run: prewarm starts with the 20 * 1 particles of a stream in full
  // flow.
  EXPECT_NEAR(static_cast<double>(snow->Count()), 20, 2);
  snow->Stop();
  EXPECT_TRUE(snow->IsPlaying()) << "those there live on";
  Run(61);
  EXPECT_FALSE(snow->IsPlaying());
}

TEST_F(ParticlesTest, FollowTheirClock) {
  GameTime::SetSpeed(0);
  Particles* still = Make(R"(burst="1" life=".5")");
  Particles* moving = Make(R"(burst="1" life=".5" unscaled="true")");
  Run(60);
  // The burst comes even though game time stands still, but it does not age.
  EXPECT_EQ(still->Count(), 1u);
  EXPECT_EQ(moving->Count(), 0u);
}

TEST_F(ParticlesTest, FlyAsTold) {
  Make(R"(burst="1" life="2" angle="0" spread="0" speed="1" gravity="0 -2" grow="1 3")");
  Run(60);
  auto seen = Look();
  ASSERT_EQ(seen.size(), 1u);
  // One second at speed 1 is 100 to the right, and gravity gives 2 / 2 * 1 = 1 unit down. Small
  // steps cause the tolerance.
  EXPECT_NEAR(seen[0].at.x, 100, 2);
  EXPECT_NEAR(seen[0].at.y, -100, 3);
  const float half = seen[0].width;
  // One frame before the end of its life. The width goes from 1 to 3, so it was 2 halfway and is
  // nearly 3 now: 3 / 2 = 1.5.
  Run(59);
  EXPECT_NEAR(Look()[0].width / half, 1.5f, .02f);
}

TEST_F(ParticlesTest, StayInTheWorldOrWithTheirObject) {
  for (bool world : {false, true}) {
    SCOPED_TRACE(world);
    Particles* one = Make(fmt::format(R"(burst="1" life="2" pos="1 0" scale=".5" world="{}")", world));
    Engine::Frame();
    auto before = Look();
    one->object->position = {2, 0};
    auto after = Look();
    ASSERT_EQ(after.size(), 1u);
    EXPECT_NEAR(before[0].at.x, 100, .1f);
    EXPECT_NEAR(after[0].at.x, world ? 100 : 200, .1f);
    EXPECT_NEAR(after[0].width, before[0].width, .1f);
    Engine::Clear();
  }
}

// Blows follow each other faster than their sparks fade.
TEST_F(ParticlesTest, LiveOnWhenTheyAreReplayedElsewhere) {
  Particles* sparks = Make(R"(burst="1" life="2" pos="1 0" scale=".5")");
  Engine::Frame();
  const auto before = Look();
  const Affine was = sparks->object->World();
  sparks->object->position = {3, 1};
  sparks->object->scale = {1, 1};
  // The particles move with their object, so the living one has to be converted from the old place
  // and scale to the new. It keeps its look while the new one is twice as wide.
  sparks->Replay(was, sparks->object->World());
  const auto after = Look();
  ASSERT_EQ(after.size(), 2u);
  EXPECT_NEAR(glm::distance(after[0].at, before[0].at), 0, .1f);
  EXPECT_NEAR(after[0].width, before[0].width, .1f);
  EXPECT_NEAR(after[1].width, before[0].width * 2, .1f);
}

TEST_F(ParticlesTest, AreSmallerAndFewerInACrowd) {
  Make(R"(burst="1" life="9")");
  const float usual = Look()[0].width;
  Make(R"(burst="200" life="9" alpha="0")");
  Make(R"(burst="1" life="9")");
  auto seen = Look();
  // Size is settled at birth: the first keeps its width when the crowd arrives.
  EXPECT_EQ(seen.front().width, usual);
  EXPECT_NEAR(seen.back().width / usual, .54f, .02f);
  Make(R"(burst="465" life="9" alpha="0")");  // 480 in all, since six of ten come
  EXPECT_EQ(Make(R"(burst="8" life="9")")->Count(), 2u);
  // However full it is, a burst of one still shows its particle.
  EXPECT_EQ(Make(R"(burst="1" life="9")")->Count(), 1u);
}
}  // namespace
