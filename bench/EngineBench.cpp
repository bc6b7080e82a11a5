#include "engine/Engine.h"

#include <gtest/gtest.h>

#include "bench/Budget.h"
#include "engine/Collider.h"
#include "engine/Random.h"
#include "engine/Task.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/Tween.h"

namespace {
class Walker final : public Component {
 public:
  void OnFrame() override { object->position.x += .01f; }
};
class Listener final : public Touching {
 public:
  void OnTouch(Collider&, Collider&) override { ++touches; }
  void OnPart(Collider&, Collider&) override {}
  int touches = 0;
};
}  // namespace
EXPORT_CLASS(Walker)
EXPORT_CLASS(Listener)

namespace {
Task<> Sleep() { co_await Seconds(1e6); }

class EngineBench : public testing::Test {
 protected:
  void TearDown() override { Engine::Clear(); }
};

TEST_F(EngineBench, LivingObjects) {
  std::vector<Object*> all;
  for (int i = 0; i < 5000; ++i) {
    all.push_back(Scene::Make("walker"));
    all.back()->Add<Walker>();
  }
  std::size_t next = 0;
  const auto frame = [&] {
    for (int i = 0; i < 100; ++i, next = (next + 1) % all.size()) {
      all[next]->SetActive(false);
      all[next]->SetActive(true);
    }
    Scene::StepFrame();
    Scene::EndFrame();
  };
  TimeBudget("objects_5000", Milliseconds(frame), .2);
  CountBudget("objects_5000_memory", Allocations(frame), "allocations", 0);
}

Task<> Nap(int* woken) {
  co_await Seconds(.1);
  ++*woken;
}

TEST_F(EngineBench, TweensAndTasksComeAndGo) {
  Object* object = Scene::Make("thing");
  int woken = 0;
  const auto second = [&] {
    for (int frame = 0; frame < 60; ++frame) {
      Tween::Move(object, {1, 1}).For(.2f).OnDone([&woken] { ++woken; });
      Start(object->life, Nap(&woken));
      GameTime::Step();
      Tween::Step();
      Tasks::StepFrame();
    }
  };
  second();
  CountBudget("short_tweens_and_tasks_memory", Allocations(second), "allocations", 0);
  EXPECT_GT(woken, 300);
}

TEST_F(EngineBench, TweensAndTasks) {
  Object* object = Scene::Make("thing");
  for (int i = 0; i < 2000; ++i) Tween::Move(object, {1, 1}).For(1).Loop(-1, ELoop::Yoyo);
  for (int i = 0; i < 1000; ++i) Start(object->life, Sleep());
  const auto frame = [] {
    GameTime::Step();
    Tween::Step();
    Tasks::StepFrame();
  };
  TimeBudget("tweens_2000_tasks_1000", Milliseconds(frame), .2);
  CountBudget("tweens_2000_tasks_1000_memory", Allocations(frame), "allocations", 0);
}

// Enemies are what the areas and the shots watch for.
TEST_F(EngineBench, Colliders) {
  Random random(4);
  std::vector<Object*> all;
  for (int i = 0; i < 660; ++i) {
    Object* object = Scene::Make("thing");
    object->SetActive(false);
    object->layer = LayerOf(i < 300 ? "Enemy" : "Shot");
    object->position = {random.Float(-3, 3), random.Float(-8, 8)};
    Collider* collider = object->Add<Collider>();
    collider->radius = i < 300 ? random.Float(.2f, .45f) : i < 360 ? random.Float(1, 2.5f) : .12f;
    if (i >= 300) {
      collider->watches = {"Enemy"};
      collider->OnCreated();
      object->Add<Listener>();
    }
    object->SetActive(true);
    all.push_back(object);
  }
  int step = 0;
  const auto frame = [&] {
    ++step;
    for (std::size_t i = 0; i < all.size(); ++i) all[i]->position.x += step / 100 % 2 ? .01f : -.01f;
    Collisions::Step();
  };
  TimeBudget("colliders_660", Milliseconds(frame), .15);
}

TEST_F(EngineBench, WindowOutOfItsTemplate) {
  std::string xml = "<Node size='720 1280'>";
  for (int i = 0; i < 299; ++i) xml += "<Image name='part' size='20 20' anchor='top left'/>";
  AddTemplate("Large", xml + "</Node>");
  Instantiate("Large");
  TimeBudget("window_of_300_objects", Milliseconds([] { Instantiate("Large")->Destroy(); }), 1);
  ForgetTemplates();
}
}  // namespace
