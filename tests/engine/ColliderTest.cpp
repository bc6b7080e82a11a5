#include "engine/Collider.h"

#include <gtest/gtest.h>

#include <set>

#include "engine/Random.h"

namespace {
std::set<std::pair<Collider*, Collider*>> heard;
int wrong = 0;

class Ear : public Touching {
 public:
  void OnTouch(Collider& own, Collider& other) override { wrong += !heard.insert({&own, &other}).second; }
  void OnPart(Collider& own, Collider& other) override { wrong += !heard.erase({&own, &other}); }
};
}  // namespace
EXPORT_CLASS(Ear)

namespace {
// Random switching, moving, turning and destroying against a plain test of all pairs.
TEST(Colliders, TellEveryTouchAndPartOnce) {
  heard.clear();
  wrong = 0;
  Random random(4);
  std::vector<Ref<Object>> all(100);
  auto make = [&](std::size_t i) {
    Object* object = Scene::Make("thing");
    object->SetActive(false);
    Collider* c = object->Add<Collider>();
    object->Add<Ear>();
    object->layer = LayerOf(i % 2 ? "Foe" : "Area");
    if (i % 2 == 0) {
      c->watches = {"Foe"};
      c->OnCreated();
    }
    i % 3 ? void(c->radius = .3f) : void(c->size = {.8f, .4f});
    object->SetActive(true);
    all[i] = object;
  };
  for (std::size_t i = 0; i < all.size(); ++i) make(i);
  for (int frame = 0; frame < 2000; ++frame) {
    for (int k = 0; k < 3; ++k) {
      auto i = static_cast<std::size_t>(random.Int(0, 100));
      all[i]->SetActive(random.Int(0, 3));
    }
    auto i = static_cast<std::size_t>(random.Int(0, 100));
    all[i]->position = {random.Float(6, 10), random.Float(-2, 2)};  // also beyond the board
    all[i]->rotation = random.Float(0, 360);
    if (frame % 7 == 0) {
      all[i]->Destroy();
      Scene::EndFrame();
      make(i);
    }
    Collisions::Step();
    std::vector<Collider*> areas, foes;
    for (const auto& one : all)
      if (Collider* c = one->Get<Collider>(); c->IsRunning()) (c->watches.empty() ? foes : areas).push_back(c);
    std::set<std::pair<Collider*, Collider*>> now;
    for (Collider* area : areas)
      for (Collider* foe : foes)
        if (area->Touches(*foe)) now.insert({area, foe});
    ASSERT_EQ(now, heard) << "frame " << frame;
    ASSERT_EQ(wrong, 0) << "frame " << frame;
  }
  EXPECT_TRUE(Collisions::At({50, 50}).empty());
  Scene::Clear();
  EXPECT_TRUE(heard.empty());
}
}  // namespace
