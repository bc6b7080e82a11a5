#pragma once
#include <gtest/gtest.h>

#include "engine/Template.h"
#include "tests/support/Game.h"

// Tests of what a template holds.
class TemplateTest : public testing::Test {
 protected:
  void TearDown() override { ForgetTemplates(); }
  static Object* Make(std::string_view xml) {
    AddTemplate("Thing", xml);
    return Instantiate("Thing");
  }
  Game game;
};
