#pragma once
#include <gtest/gtest.h>

#include "engine/Engine.h"
#include "engine/Pointer.h"
#include "engine/Template.h"

// Tests with an interface on the screen, the way a finger finds it.
class InterfaceTest : public testing::Test {
 protected:
  static constexpr glm::vec2 MIDDLE{360, 640};

  void TearDown() override {
    Engine::Clear();
    ForgetTemplates();
  }
  // Children of a canvas that fills the screen; its origin is the middle.
  static Object* Make(std::string_view xml) {
    AddTemplate("Window", fmt::format(R"(<Canvas><Camera pass="1" halfHeight="0"/>{}</Canvas>)", xml));
    Object* window = Instantiate("Window");
    Engine::Frame();
    return window;
  }
  static void Run(int frames) {
    while (frames-- > 0) Engine::Frame();
  }
  // A finger that moves `by` in that many frames and is lifted at once, or after a rest.
  static void Drag(glm::vec2 from, glm::vec2 by, int frames, int rest = 0) {
    Pointer::Press(0, from);
    for (int i = 1; i <= frames; ++i) {
      Pointer::Move(0, from + by * (static_cast<float>(i) / static_cast<float>(frames)));
      Engine::Frame();
    }
    Run(rest);
    Pointer::Release(0, from + by);
  }
};
