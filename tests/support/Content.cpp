#include "tests/support/Content.h"

#include <SDL_filesystem.h>
#include <gtest/gtest.h>

#include "engine/Engine.h"
#include "engine/Pack.h"

void OpenContent() {
  static const std::string problem = [] {
    char* folder = SDL_GetBasePath();
    std::string path = std::string(folder) + "hearthwall.pack";
    SDL_free(folder);
    return GamePack().Open(path);
  }();
  ASSERT_EQ(problem, "");
  ASSERT_TRUE(Engine::LoadContent());
}
