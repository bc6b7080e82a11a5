#include "engine/Clips.h"

#include <gtest/gtest.h>

#include "engine/Engine.h"
#include "engine/Image.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "tests/support/ExpectLog.h"

namespace {
// A toy with a plate and a figure on it, drawn at (1, 2) and half as high as wide.
class ClipsTest : public testing::Test {
 protected:
  void SetUp() override {
    ClipFile file = ReadClips(R"(<clips unit=".5"><family name="toy">
      <clip name="idle" ease="Linear"><figure scale="1: 1 .5 | 2: 1 1"/></clip>
      <clip name="hop" ease="Linear"><figure pos=".5: 0 4 | 1: 0 0" rot="1: 90"/></clip>
      <clip name="flash" seconds=".5"><figure flash="0: .5 | .5: 0 Linear"/></clip>
      <clip name="drift" ease="Linear"><figure pos="15: 60 0 | 30: 0 0"/></clip>
      <clip name="run" stride="2" ease="Linear"><figure pos="1: 8 0"/></clip>
      <clip name="blink"><figure sprite="0: battle/coin | .5: battle/gem | 1: battle/coin"/></clip>
      <skin name="gold"><figure sprite="battle/heart"/></skin>
    </family></clips>)");
    ASSERT_TRUE(file.problems.empty());
    AddTemplate("Toy",
                R"(<Clips clips="toy"><Sprite name="figure" pos="1 2" scale="2 1" sprite="battle/star"/></Clips>)");
    toy = Instantiate("Toy");
    clips = toy->Get<Clips>();
    figure = toy->Find("figure");
  }
  void TearDown() override {
    Engine::Clear();
    ForgetTemplates();
  }
  static void Run(float seconds) {
    for (long frames = std::lround(seconds * 60); frames > 0; --frames) Engine::Frame();
  }
  std::string Sprite() const { return figure->Get<PictureRenderer>()->sprite; }
  Object *toy = nullptr, *figure = nullptr;
  Clips* clips = nullptr;
};

TEST_F(ClipsTest, MoveFromHowTheTemplateDraws) {
  clips->Play("hop", false, false);
  Run(.25f);
  EXPECT_NEAR(figure->position.x, 1, 1e-4);
  EXPECT_NEAR(figure->position.y, 3, 1e-4);  // 2, and half of 4 x .5
  EXPECT_NEAR(figure->rotation, 22.5f, 1e-3);
  Run(2);
  EXPECT_NEAR(figure->rotation, 90, 1e-3) << "the last pose stays";
  EXPECT_EQ(clips->Current(), "hop");
  clips->Stop();
  EXPECT_EQ(figure->rotation, 0);
  EXPECT_EQ(clips->Current(), "");

  clips->Play("drift", false, false);
  Run(15);
  EXPECT_NEAR(figure->position.x, 31, 1e-3) << "what takes long has as many steps as it needs";
  Run(15);
  EXPECT_NEAR(figure->position.x, 1, 1e-3);

  clips->Play("idle", true, false);
  Run(3);
  EXPECT_NEAR(figure->scale.y, .5f, 1e-3) << "the middle of the second pass";
  EXPECT_TRUE(clips->IsLooping());
  EXPECT_EQ(clips->Length("idle"), 2);
}

TEST_F(ClipsTest, BlendFromThePresentPose) {
  clips->Play("hop", false, false);
  Run(1);
  clips->Play("idle", true);
  Engine::Frame();
  EXPECT_GT(figure->rotation, 60);
  float before = figure->rotation;
  Engine::Frame();
  EXPECT_LT(figure->rotation, before);
  Run(.2f);
  EXPECT_EQ(figure->rotation, 0);
}

TEST_F(ClipsTest, ASecondTrackComesOnTop) {
  clips->Play("idle", true, false);
  Run(1);
  clips->Play("hop", false, false, 1);
  clips->Play("flash", false, false, 0);
  Run(.5f);
  EXPECT_NEAR(figure->position.y, 4, 1e-4);
  clips->Play("idle", true, false);
  Run(1);
  EXPECT_NEAR(figure->scale.y, .5f, 1e-3);
  EXPECT_NEAR(figure->rotation, 90, 1e-3);
  clips->Stop(1);
  Engine::Frame();
  EXPECT_EQ(figure->rotation, 0);
  EXPECT_LT(figure->scale.y, .6f) << "the first one goes on";
}

TEST_F(ClipsTest, FollowOneAnother) {
  std::vector<std::string> over;
  clips->ended.Add(clips->life, [&](std::string_view name) { over.emplace_back(name); });
  clips->Play("hop");
  clips->Then("flash");
  clips->Then("idle", true, .25f);  // counted from the beginning of the flash
  Run(.99f);
  EXPECT_EQ(clips->Current(), "hop");
  Run(.05f);
  EXPECT_EQ(clips->Current(), "flash");
  Run(.25f);
  EXPECT_EQ(clips->Current(), "idle");
  EXPECT_EQ(over, std::vector<std::string>{"hop"});
  clips->Play("hop");
  Run(.5f);
  clips->Restart();
  Run(.9f);
  EXPECT_EQ(over.size(), 1u);
  Run(.2f);
  EXPECT_EQ(over.size(), 2u);
}

Task<> Wait(Clips* clips, int& over) {
  co_await clips->End();
  ++over;
}
TEST_F(ClipsTest, CanBeWaitedFor) {
  int over = 0;
  clips->Play("hop");
  Start(toy->life, Wait(clips, over));
  Run(.9f);
  EXPECT_EQ(over, 0);
  Run(.2f);
  EXPECT_EQ(over, 1);
  clips->Play("idle", true);
  Start(toy->life, Wait(clips, over));
  Run(5);
  EXPECT_EQ(over, 1) << "a loop has no end";
  clips->Play("hop");
  Run(.1f);
  EXPECT_EQ(over, 2) << "but it can be replaced";

  ExpectLog("\"toy\" have no clip \"fly\"");
  std::string ended;
  clips->ended.Add(clips->life, [&](std::string_view name) { ended = name; });
  for (int i = 0; i < 2; ++i) {  // told once
    clips->Play("fly");
    Start(toy->life, Wait(clips, over));
    Run(.1f);
    EXPECT_EQ(over, 3 + i) << "what does not exist is over at once";
  }
  EXPECT_EQ(ended, "fly");
  EXPECT_EQ(figure->position, glm::vec2(1, 2));
}

TEST_F(ClipsTest, KnowTheirClocks) {
  struct Case {
    const char* what;
    bool unscaled;
    float speed, gameSpeed, degrees;
  };
  for (const Case& c : {Case{"game time", false, 1, .5f, 22.5f},
                        {"unscaled", true, 1, .5f, 45},
                        {"faster", false, 1.5f, 1, 67.5f},
                        {"frozen", true, 0, 1, 0},
                        {"never backwards", true, -1, 1, 0}}) {
    SCOPED_TRACE(c.what);
    clips->unscaled = c.unscaled;
    clips->speed = c.speed;
    GameTime::SetSpeed(c.gameSpeed);
    clips->Play("hop", false, false);
    Run(.5f);
    EXPECT_NEAR(figure->rotation, c.degrees, .01f);
  }
  GameTime::SetSpeed(1);
  clips->speed = 1;
  clips->pace = 2;  // two units a second, of which one pass takes one
  clips->Play("run", true, false);
  Run(.25f);
  EXPECT_NEAR(figure->position.x, 3, .01f);
}

TEST_F(ClipsTest, ChangePictures) {
  clips->Play("blink", true, false);
  Run(.25f);
  EXPECT_EQ(Sprite(), "battle/coin");
  Run(.5f);
  EXPECT_EQ(Sprite(), "battle/gem");
  clips->Play("idle", true);
  Run(.1f);
  EXPECT_EQ(Sprite(), "battle/star");
  EXPECT_TRUE(clips->HasSkin("gold"));
  clips->SetSkin("gold");
  EXPECT_EQ(Sprite(), "battle/heart");
  clips->SetSkin("");
  EXPECT_EQ(Sprite(), "battle/star");
}

TEST_F(ClipsTest, ACopyOfAMovingObjectIsNotCrooked) {
  clips->Play("hop", false, false);
  Run(.5f);
  Object* copy = toy->Clone();
  copy->Get<Clips>()->Play("idle", true, false);
  Engine::Frame();
  EXPECT_EQ(copy->Find("figure")->position, glm::vec2(1, 2));
  EXPECT_EQ(copy->Find("figure")->rotation, 0);
}

TEST(ClipFamily, BuildsOnOthers) {
  ReadClips(
      R"(<clips><family name="base"><clip name="a"><x rot="1: 5"/></clip><clip name="b"><y rot="1: 5"/></clip></family>
    <family name="more" like="base"><clip name="a"><z rot="2: 5"/></clip></family></clips>)");
  auto more = FindClips("more");
  ASSERT_TRUE(more);
  EXPECT_EQ(more->Find("a")->length, 2);
  EXPECT_EQ(more->Find("b")->length, 1);
  EXPECT_EQ(FindClips("base")->Find("a")->length, 1);
}

TEST(ClipFamily, NamesWhatIsWrong) {
  struct Case {
    std::string_view xml, at, problem;
  };
  const Case CASES[] = {
      {"<clips><family name='f'></clips>", "clips>", "mismatch"},
      {"<clips><family/></clips>", "family/", "needs a name"},
      {"<clips><family name='f' like='g'/></clips>", "g'/", "stands above"},
      {"<clips><family name='f'/><family name='f'/></clips>", "family name='f'/></clips>", "two families"},
      {"<clips><family name='f'><clip name='c' length='3'/></family></clips>", "3'/", "no \"length\""},
      {"<clips><family name='f'><clip name='c' ease='Fast'/></family></clips>", "Fast", "does not fit"},
      {"<clips><family name='f'><clip name='c'><p size='1: 2'/></clip></family></clips>", "1: 2", "\"size\""},
      {"<clips><family name='f'><clip name='c'><p pos='1: 2 2 | 1: 3 3'/></clip></family></clips>", " 1: 3 3",
       "later second"},
      {"<clips><family name='f'><clip name='c'><p pos='1: 2'/></clip></family></clips>", " 2'", "does not fit"},
      {"<clips><family name='f'><clip name='c'><p rot='1: 2 Slow'/></clip></family></clips>", " 2 Slow",
       "does not fit"},
      {"<clips><family name='f'><clip name='c'><p rot='1: nan'/></clip></family></clips>", " nan", "does not fit"},
      {"<clips><family name='f'><clip name='c'><p rot=''/></clip></family></clips>", "rot", "later second"},
  };
  for (const Case& c : CASES) {
    SCOPED_TRACE(c.xml);
    ClipFile file = ReadClips(c.xml);
    ASSERT_EQ(file.problems.size(), 1u);
    EXPECT_NE(file.problems[0].text.find(c.problem), std::string::npos) << file.problems[0].text;
    EXPECT_EQ(c.xml.substr(file.problems[0].offset, c.at.size()), c.at);
  }
}
}  // namespace
