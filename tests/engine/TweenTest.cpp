#include "engine/Tween.h"

#include <gtest/gtest.h>

namespace {
class TweenTest : public testing::Test {
 protected:
  void TearDown() override {
    Tween::Clear();
    Tasks::Clear();
    Scene::Clear();
    GameTime::Reset();
  }
  void Frames(int count) {
    for (int i = 0; i < count; ++i) {
      GameTime::Step();
      Tween::Step();
      Tasks::StepFrame();
    }
  }
  Object* thing = Scene::Make("thing");
};

TEST_F(TweenTest, EasesBeginAndEndWhereTheyShould) {
  for (const EnumMember& ease : EnumMembers<EEase>()) {
    SCOPED_TRACE(ease.name);
    EXPECT_NEAR(Ease(static_cast<EEase>(ease.value), 0), 0, 1e-3);
    EXPECT_NEAR(Ease(static_cast<EEase>(ease.value), 1), 1, 1e-3);
  }
  EXPECT_GT(Ease(EEase::OutBack, .7f), 1);
  EXPECT_FLOAT_EQ(Ease(EEase::InQuad, .5f), .25f);
  EXPECT_FLOAT_EQ(Ease(EEase::OutQuad, .5f), .75f);
}

TEST_F(TweenTest, ArrivesExactlyAndTells) {
  std::string said;
  Tween::Move(thing, {10, 20}).For(.5f).After(.1f).Ease(EEase::Linear).OnDone([&] { said += "done "; }).OnEnd([&] {
    said += "end";
  });
  Frames(6 + 15);
  EXPECT_NEAR(thing->position.x, 5, .4f);
  EXPECT_TRUE(Tween::IsMoving(thing));
  Frames(16);
  EXPECT_EQ(thing->position, glm::vec2(10, 20));
  EXPECT_EQ(said, "done end");
  EXPECT_EQ(Tween::Count(), 0u);
}

TEST_F(TweenTest, GoesAsSmoothlyAfterDays) {
  Tween::Move(thing, {60, 0}).From(0).For(1).Ease(EEase::Linear).Loop(-1);
  GameTime::SetSpeed(60 * 60);  // a minute in each frame
  Frames(3 * 24 * 60);
  GameTime::SetSpeed(1);
  for (int frame = 0; frame < 120; ++frame) {
    const float before = thing->position.x;
    Frames(1);
    EXPECT_NEAR(std::remainder(thing->position.x - before - 1, 60.f), 0, .01f);
  }
}

TEST_F(TweenTest, LoopsYoyoAndStop) {
  int loops = 0;
  Tween::Scale(thing, 2).From(1).For(.1f).Ease(EEase::Linear).Loop(-1, ELoop::Yoyo).OnLoop([&] { ++loops; });
  Frames(6 * 10);
  EXPECT_GE(loops, 9);
  EXPECT_LE(thing->scale.x, 2);
  Tween::Stop(thing, true);
  EXPECT_FALSE(Tween::IsMoving(thing));

  thing->position = {0, 0};
  Tween::Move(thing, {1, 0}).For(.1f).Ease(EEase::Linear).Loop(3, ELoop::Incremental);
  Frames(20);
  EXPECT_NEAR(thing->position.x, 3, 1e-4);

  Tween::Move(thing, {50, 0}).For(1);
  Frames(3);
  Tween::Stop(thing, true);
  EXPECT_EQ(thing->position.x, 50);
}

TEST_F(TweenTest, SequencesRunInOrderAndRepeat) {
  std::string said;
  Tween::Sequence(thing)
      .Then(Tween::MoveX(thing, 1).For(.1f).Ease(EEase::Linear))
      .Join(Tween::Fade(thing, 0).For(.1f))
      .Call([&] { said += 'a'; })
      .Pause(.1f)
      .Then(Tween::MoveX(thing, 0).For(.1f))
      .Call([&] { said += 'b'; })
      .Loop(2);
  Frames(7);
  EXPECT_EQ(said, "a");
  EXPECT_NEAR(thing->position.x, 1, 1e-3);
  EXPECT_NEAR(thing->alpha, 0, 1e-3);
  Frames(40);
  EXPECT_EQ(said, "abab");
  EXPECT_NEAR(thing->position.x, 0, 1e-3);
  EXPECT_EQ(Tween::Count(), 0u);
}

TEST_F(TweenTest, EndsWithItsObjectAndMayBeChangedFromWithin) {
  std::string said;
  Object* other = Scene::Make("other");
  Tween::Move(thing, {1, 1}).For(1).OnEnd([&] { said += "never"; });
  Tween::Move(other, {1, 1}).For(.05f).OnDone([&] {
    for (int i = 0; i < 100; ++i) Tween::Move(other, {5, 5}).For(.1f);
    Tween::Stop(thing);
  });
  Tween::Move(thing, {1, 1}).For(1);
  thing->Destroy();
  Scene::EndFrame();
  Frames(30);
  EXPECT_EQ(said, "");
  EXPECT_EQ(other->position, glm::vec2(5, 5));
}

Task<> Dance(Object* thing, std::string* said) {
  co_await Tween::Rotate(thing, 350).For(.1f);
  *said += std::to_string(static_cast<int>(std::lround(thing->rotation)));
  co_await Tween::Shake(thing, {10, 10}).For(.2f);
  *said += thing->position == glm::vec2{0, 0} ? " home" : " lost";
  co_await Tween::PunchScale(thing, {.5f, .5f}).For(.2f);
  *said += std::abs(thing->scale.x - 1) < 1e-4 ? " round" : " flat";
  co_await Tween::Path(thing, {{1, 1}, {2, 0}}).For(.1f);
  *said += thing->position == glm::vec2{2, 0} ? " there" : " off";
}
TEST_F(TweenTest, CanBeWaitedFor) {
  std::string said;
  Start(thing->life, Dance(thing, &said));
  Frames(60);
  EXPECT_EQ(said, "-10 home round there");
}
}  // namespace
