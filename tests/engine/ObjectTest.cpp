/*
 * Checks the life of objects in the scene: the order of callbacks, what a clone refers to, how
 * places follow from parents, and changes to the tree during a frame. Speaker writes each callback
 * to the shared list heard, with the name its object has at that moment, and Heard hands the list
 * out and empties it. Tests step frames by hand, so nothing moves on between two expectations.
 */
#include "engine/Object.h"

#include <gtest/gtest.h>

namespace {
std::vector<std::string> heard;

class Speaker : public Component {
 public:
  void OnCreated() override { Say("created"); }
  void OnEnabled() override { Say("enabled"); }
  void OnFirstFrame() override { Say("first"); }
  void OnFrame() override { Say("frame"); }
  void OnLateFrame() override { Say("late"); }
  void OnDisabled() override { Say("disabled"); }
  void OnDestroyed() override { Say("destroyed"); }
  void OnTap() { Say("tap"); }
  void OnSlide(float value) { Say("slide" + std::to_string(static_cast<int>(value))); }

  int loudness = 0;
  Bound<Speaker> friendly;
  std::vector<Bound<Object>> things;
  ActionLink click;
  FIELDS_OF(Component, loudness, friendly, things, click)
  ACTIONS(&Speaker::OnTap, &Speaker::OnSlide)

 private:
  void Say(const std::string& what) { heard.push_back(object->Name() + " " + what); }
};

std::vector<std::string> Heard() { return std::exchange(heard, {}); }
using Lines = std::vector<std::string>;

class ObjectTest : public testing::Test {
 protected:
  void TearDown() override {
    // The scene goes first, because speakers that are destroyed with it still write to heard.
    Scene::Clear();
    heard.clear();
  }
};
}  // namespace
EXPORT_CLASS(Speaker)
namespace {

TEST_F(ObjectTest, CallbacksComeInTheirOrder) {
  Object* a = Scene::Make("a");
  a->Add<Speaker>();
  EXPECT_EQ(Heard(), (Lines{"a created", "a enabled"}));
  // Two frames, but OnFirstFrame comes once and before the first OnFrame. Later, the frame stepped
  // while a is inactive adds nothing.
  Scene::StepFrame();
  Scene::StepFrame();
  Scene::StepLateFrame();
  EXPECT_EQ(Heard(), (Lines{"a first", "a frame", "a frame", "a late"}));
  a->SetActive(false);
  Scene::StepFrame();
  a->SetActive(true);
  EXPECT_EQ(Heard(), (Lines{"a disabled", "a enabled"}));
  Ref<Object> kept = a;
  a->Destroy();
  // Destroy only marks the object. It lives until EndFrame, and the Ref turns empty by itself
  // then.
  EXPECT_TRUE(kept);
  Scene::EndFrame();
  EXPECT_FALSE(kept);
  EXPECT_EQ(Heard(), (Lines{"a disabled", "a destroyed"}));
  Scene::StepFrame();
  EXPECT_TRUE(Heard().empty());
}

TEST_F(ObjectTest, CopiesKeepTheirReferencesInside) {
  Object* window = Scene::Make("window");
  window->SetActive(false);
  Object* child = Scene::Make("child", window);
  Object* outside = Scene::Make("outside");
  Speaker* one = window->Add<Speaker>();
  Speaker* two = child->Add<Speaker>();
  one->friendly.target = two;
  one->loudness = 7;
  // One reference into the cloned tree and one out of it: the copy must point to its own child,
  // but to the same outside.
  one->things = {{child}, {outside}};
  two->click.Set(one, ClassOf<Speaker>().FindAction("OnTap"));
  // Drops what was said while the original was built.
  Heard();

  Object* copy = window->Clone();
  EXPECT_EQ(Heard(), (Lines{"child created", "window created"})) << "also when it starts inactive, leaves first";
  Speaker* copied = copy->Get<Speaker>();
  EXPECT_EQ(copied->loudness, 7);
  EXPECT_EQ(copied->friendly->object, copy->Find("child"));
  EXPECT_EQ(copied->things[0].target, copy->Find("child"));
  EXPECT_EQ(copied->things[1].target, outside);
  // The clone has the name of its original. With a new one, "copy tap" proves that the click
  // reaches the copied speaker and not the first.
  copy->SetName("copy");
  copied->friendly->click();
  EXPECT_EQ(Heard(), Lines{"copy tap"});
  copy->SetActive(true);
  EXPECT_EQ(Heard(), (Lines{"child enabled", "copy enabled"}));
}

TEST_F(ObjectTest, PlacesFollowParentsAndAnchors) {
  Object* canvas = Scene::Make("canvas");
  canvas->size = {720, 1280};
  Object* bar = Scene::Make("bar", canvas);
  bar->anchorMin = {0, 1}, bar->anchorMax = {1, 1};
  bar->pivot = {.5f, 1};
  bar->size = {-40, 100};
  // The anchors span the whole width, so size adds to it: 720 - 40 = 680. The pivot sits on the
  // upper edge at 1280 / 2 = 640, and the lower left corner is at -340 and 640 - 100 = 540.
  EXPECT_EQ(bar->Size(), glm::vec2(680, 100));
  EXPECT_EQ(bar->WorldPosition(), glm::vec2(0, 640));
  Object* dot = Scene::Make("dot", bar);
  dot->anchorMin = dot->anchorMax = {0, 0};
  EXPECT_EQ(dot->WorldPosition(), glm::vec2(-340, 540));
  dot->SetWorldPosition({10, 20});
  EXPECT_NEAR(dot->WorldPosition().x, 10, 1e-3);
  bar->rotation = 90;
  bar->scale = {2, 2};
  glm::vec2 before = dot->WorldPosition();
  // With true the dot keeps its place in the world, so the turn and scale of the bar move into its
  // own fields.
  dot->SetParent(canvas, true);
  EXPECT_NEAR(dot->WorldPosition().x, before.x, 1e-3);
  EXPECT_NEAR(dot->WorldPosition().y, before.y, 1e-3);
  EXPECT_NEAR(dot->rotation, 90, 1e-3);
  EXPECT_NEAR(dot->scale.x, 2, 1e-3);
  EXPECT_EQ(Scene::Find("canvas/dot"), dot);
  EXPECT_EQ(dot->Path(), "canvas/dot");
}

TEST_F(ObjectTest, CallbacksMayChangeTheTree) {
  class Breaker : public Component {
   public:
    void OnFrame() override {
      // Adds to the child list that is being stepped, then gives up its own place in it. If a
      // breaker ran twice or a new object were lost, the count at the end would not be 50.
      Scene::Make("new", object->Parent())->Add<Speaker>();
      object->Destroy();
      object->SetActive(false);
    }
  };
  // Static, so that it still exists when TearDown clears the scene after this body has returned.
  static const ClassInfo info = detail::MakeClass<Breaker>("Breaker");
  for (int i = 0; i < 50; ++i) Scene::Make("breaker")->Add(info);
  for (int i = 0; i < 3; ++i) {
    Scene::StepFrame();
    Scene::EndFrame();
  }
  EXPECT_EQ(Scene::Root()->Children().size(), 50u);
}
}  // namespace
