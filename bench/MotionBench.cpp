#include <gtest/gtest.h>

#include "bench/Budget.h"
#include "engine/Clips.h"
#include "engine/Engine.h"
#include "engine/Particles.h"
#include "engine/Template.h"
#include "tests/support/Content.h"

namespace {
// A late battle: 300 enemies that walk and 60 towers that breathe or shoot.
TEST(Bench, ClipsOfALateBattle) {
  ReadClips(R"(<clips unit=".0076"><family name="bench">
    <clip name="walk" stride="100" ease="OutSine">
      <figure pos=".25: 0 8 | .5: 0 0 InSine | .75: 0 8 | 1: 0 0 InSine" rot=".25: 5 | .75: -5 | 1: 0" squash=".1: 1 | .5: .9 InSine | .6: 1 | 1: .9 InSine"/>
      <shadow scale=".25: .8 .8 | .5: 1 1 InSine | .75: .8 .8 | 1: 1 1 InSine" alpha=".25: .7 | .5: 1 | .75: .7 | 1: 1"/>
    </clip>
    <clip name="daiji" apart="true" ease="InOutSine"><figure squash=".8: .96 | 1.6: 1"/></clip>
    <clip name="attack"><figure pos=".08: -8 0 | .13: 5 0 | .33: 0 0"/></clip>
  </family></clips>)");
  AddTemplate("actor",
              R"(<Node><Clips clips="bench" pace=".6"><Sprite name="shadow"/><Sprite name="figure"/></Clips></Node>)");
  std::vector<Clips*> all;
  for (int i = 0; i < 360; ++i) {
    all.push_back(Instantiate("actor")->GetBelow<Clips>());
    all.back()->Play(i < 300 ? "walk" : i % 2 ? "attack" : "daiji", true);
  }
  Engine::Frame();
  TimeBudget("clips_300_enemies_60_towers", Milliseconds(Scene::StepLateFrame), 0.03);
  CountBudget("clips_memory", Allocations(Scene::StepLateFrame), "allocations", 0);
  Engine::Clear();
  ForgetTemplates();
}

// Thirty hits and deaths at once, and snow over all of them.
TEST(Bench, EffectsOfALateBattle) {
  OpenContent();
  AddTemplate("Board", R"(<Node><Camera halfHeight="8"/></Node>)");
  Object* board = Instantiate("Board");
  std::vector<Object*> effects{Instantiate("eff_snowfall", board)};
  for (int i = 0; i < 30; ++i) effects.push_back(Instantiate(i % 3 ? "eff_hit" : "eff_xg_siwang", board));
  int frame = 0;
  const auto play = [&] {
    if (++frame % 20 == 0)
      for (Object* effect : effects) effect->SetActive(false), effect->SetActive(true);
    Engine::Frame();
  };
  for (int i = 0; i < 60; ++i) play();
  EXPECT_GT(Particles::OnScreen(), 150);
  TimeBudget("effects_30", Milliseconds(play), 0.1);
  TimeBudget("effects_30_drawing", Milliseconds([] { Engine::BuildDrawList(); }), 0.1);
  CountBudget("effects_memory", Allocations([&] {
                for (int i = 0; i < 60; ++i) play();
              }),
              "allocations", 0);
  Engine::Clear();
}
}  // namespace
