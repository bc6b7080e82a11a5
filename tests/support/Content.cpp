#include "tests/support/Content.h"

#include <SDL_filesystem.h>
#include <gtest/gtest.h>

#include "config/ConfigLoader.h"
#include "config/ConstValue.h"
#include "engine/Engine.h"
#include "engine/Pack.h"
#include "start/classes.h"

void OpenContent() {
  RegisterGameClasses();
  char* folder = SDL_GetBasePath();
  const std::string path = std::string(folder) + "hearthwall.pack";
  SDL_free(folder);
  ASSERT_EQ(GamePack().Open(path), "");  // anew, since other tests open packs of their own
  ASSERT_TRUE(Engine::LoadContent());
}

void OpenTables() {
  OpenContent();
  for (TableBase* table : ConfigLoader::Tables()) {
    table->Clear();
    table->Load();
  }
  ConstValue::Init();
  ASSERT_EQ(ConfigLoader::Instance().GetProgress(), 1);
}
