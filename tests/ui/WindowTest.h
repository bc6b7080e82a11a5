#pragma once
#include <gtest/gtest.h>

#include "engine/Pointer.h"
#include "framework/UIManager.h"
#include "player/LevelModule.h"
#include "start/modules.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"

// The real content, a player who has won a few levels with three stars, and a finger for his windows.
class WindowTest : public testing::Test {
 protected:
  explicit WindowTest(int won) {
    OpenTables();
    StartPlayerModules();
    for (int level = 1; level <= won; ++level) LevelModule::Instance().PassLevel(true, level, 5, 3, false);
    UIManager::ClearWaitPop();
  }

  template <class Window, class... A>
  void Open(A... args) {
    UIManager::OpenPop<Window>(args...);
    game.Run(.5f);
  }
  void Tap(std::string_view path) {
    Object* found = Scene::Find(path);
    ASSERT_TRUE(found) << path;
    EXPECT_TRUE(Pointer::Tap(*found)) << path;
    game.Run(.5f);
  }
  static bool IsSeen(std::string_view path) {
    const Object* found = Scene::Find(path);
    return found && found->IsActive();
  }

  Game game;
};
