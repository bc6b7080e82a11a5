#include "framework/EffectManager.h"

#include <gtest/gtest.h>

#include "engine/Template.h"
#include "engine/Text.h"
#include "engine/Time.h"
#include "framework/UIManager.h"
#include "tests/support/Content.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/Game.h"

namespace {
class EffectTest : public testing::Test {
 protected:
  void SetUp() override {
    AddTemplate("puff", "<Node/>");
    AddTemplate("spark", "<Node/>");
    root = Scene::Make("Board");
    root->position = {3, 0};
  }
  void TearDown() override { ForgetTemplates(); }
  std::size_t Playing() const { return root->Children().size(); }
  Game game;
  Object* root = nullptr;
};

TEST_F(EffectTest, AnEffectEndsAndIsUsedAgain) {
  Ref<Object> first = EffectManager::PlayWorldEffect("puff", root, {5, 1}, {.duration = .5f, .scale = 2});
  EXPECT_EQ(first->position, (glm::vec2{2, 1}));
  EXPECT_EQ(first->scale, (glm::vec2{2, 2}));
  const Object* object = first.Get();
  game.Run(.4f);
  EXPECT_TRUE(first);
  game.Run(.2f);
  EXPECT_FALSE(first) << "it is over";
  EXPECT_FALSE(object->IsActive());
  EXPECT_EQ(EffectManager::PlayEffect("puff", root, {1, 1}), object);
  EXPECT_TRUE(object->IsActive());
  EXPECT_EQ(object->scale, (glm::vec2{1, 1}));

  ExpectLog("there is no template 'nothing'");
  EXPECT_FALSE(EffectManager::PlayEffect("nothing", root, {0, 0}));
}

TEST_F(EffectTest, ARepeatedEffectMovesAndStartsAnew) {
  const EffectPlay play{.duration = 1, .isRepeat = true, .interval = .5f};
  Object* one = EffectManager::PlayWorldEffect("puff", root, {0, 0}, play);
  game.Run(.3f);
  EXPECT_FALSE(EffectManager::PlayWorldEffect("puff", root, {1, 0}, play)) << "too early";
  EXPECT_TRUE(EffectManager::PlayWorldEffect("spark", root, {1, 0}, play));
  game.Run(.3f);
  EXPECT_EQ(EffectManager::PlayWorldEffect("puff", root, {7, 0}, play), one);
  EXPECT_EQ(one->WorldPosition(), (glm::vec2{7, 0}));
  game.Run(.8f);
  EXPECT_TRUE(one->IsActive()) << "its second has begun anew";
  EXPECT_EQ(Playing(), 1u);
}

TEST_F(EffectTest, APauseStopsOnlyWhatKeepsGameTime) {
  const Life pause;
  GameTime::Pause(pause, "test");
  Ref<Object> scaled = EffectManager::PlayEffect("puff", root, {0, 0}, {.duration = .2f});
  Ref<Object> unscaled = EffectManager::PlayEffect("spark", root, {0, 0}, {.duration = .2f, .unscaleTime = true});
  game.Run(1);
  EXPECT_TRUE(scaled);
  EXPECT_FALSE(unscaled);
}

TEST_F(EffectTest, WhatIsGivenBackEarlyBelongsToItsNextUser) {
  Object* early = EffectManager::PlayEffect("puff", root, {0, 0}, {.duration = .2f});
  EffectManager::FreeEffect(early);
  EffectManager::FreeEffect(early);
  EXPECT_EQ(EffectManager::GetEffect("puff", root), early);
  EXPECT_NE(EffectManager::GetEffect("puff", root), early);
  game.Run(1);
  EXPECT_TRUE(early->IsActive()) << "the end of its first use is no matter of the second";
}

TEST_F(EffectTest, SomeFlyAndAreOverOnArrival) {
  Object* counter = Scene::Make("Counter");
  const struct {
    const char* what;
    EffectFlight flight;
    float lasts;
  } CASES[] = {
      {"straight", {.duration = .5f, .counter = counter}, .5f},
      {"after a while, on a curve", {.duration = .5f, .delay = .3f, .isRand = true, .counter = counter}, .8f},
      {"stays", {.duration = .5f, .stay = 1}, 1.5f},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    Ref<Object> star = EffectManager::PlaySceneFlyEffect("spark", root, {0, 0}, {5, 5}, c.flight);
    EXPECT_EQ(star->WorldPosition(), (glm::vec2{0, 0}));
    game.Run(c.flight.delay + .3f);
    EXPECT_GT(star->WorldPosition().x, 2);
    EXPECT_EQ(counter->scale.x, 1);
    game.Run(c.lasts - c.flight.delay - .35f);
    EXPECT_TRUE(star);
    game.Run(.1f);
    EXPECT_FALSE(star);
    EXPECT_EQ(counter->scale.x > 1, bool(c.flight.counter));
    game.Run(.3f);
    EXPECT_EQ(counter->scale.x, 1);
  }
  Ref<Object> star = EffectManager::PlayFlyEffect("spark", EWindowLayer::Popup, {0, 0}, {5, 5}, {.counter = counter});
  Ref<Object> puff = EffectManager::PlayEffect("puff", root, {0, 0});
  EXPECT_EQ(star->order, 201);
  EffectManager::ClearUsing();
  EXPECT_FALSE(star || puff);
  game.Run(1.05f);
  EXPECT_EQ(counter->scale.x, 1) << "what is cleared arrives nowhere";
}

TEST_F(EffectTest, WhatFliesAlongTheEdgeStaysOnTheScreen) {
  const glm::vec2 low{-290, -200}, high{-230, 590};
  std::vector<Ref<Object>> stars;
  for (int i = 0; i < 50; ++i)
    stars.emplace_back(EffectManager::PlayFlyEffect("spark", EWindowLayer::Float, low, high, {.isRand = true}));
  float left = 0;
  for (int frame = 0; frame < 55; ++frame) {
    game.Run(1 / 60.f);
    for (const Ref<Object>& star : stars) left = std::min(left, star->WorldPosition().x);
  }
  EXPECT_GT(left, -340);
  EXPECT_LT(left, low.x) << "they fly on curves";
}

TEST_F(EffectTest, ANumberRisesAndIsGone) {
  OpenContent();
  Ref<Object> gain = EffectManager::PlayFloatNumber("+250", "icon/coin", EWindowLayer::Popup, {0, 0});
  const Object& number = *gain->Find("number");
  const float start = number.position.y;
  game.Run(.5f);
  EXPECT_GT(number.position.y, start + 50);
  EXPECT_EQ(number.Find("text")->Get<Text>()->text, "+250");
  EXPECT_TRUE(number.Find("icon")->IsActive());
  game.Run(.6f);
  EXPECT_FALSE(gain);
  EffectManager::PlayFloatNumber("3", "", EWindowLayer::Popup, {0, 0});
  EXPECT_FALSE(number.Find("icon")->IsActive()) << "the same one, without a picture";
}

TEST_F(EffectTest, TheBoardHasRoomForSoMany) {
  for (int i = 0; i < 60; ++i) EffectManager::PlayWorldEffect("puff", root, {0, 0});
  EXPECT_EQ(Playing(), 51u);
  EXPECT_TRUE(EffectManager::PlayEffect("puff", EWindowLayer::Popup, {0, 0}));
  Object* shown = Scene::Find("PopupLayer/puff");
  EXPECT_EQ(shown->order, 201);
  game.Run(1.1f);
  while (EffectManager::PlayEffect("puff", root, {0, 0}) != shown) ASSERT_LT(Playing(), 60u);
  EXPECT_EQ(shown->order, 0) << "drawn as its template says";
}
}  // namespace
