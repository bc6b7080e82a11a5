// A template: whatever it holds, a copy of what was understood lives for some frames.
#include "engine/Engine.h"
#include "engine/Template.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  AddTemplate("Fuzz", {reinterpret_cast<const char*>(data), size});
  Object* root = Scene::Make("root");
  if (Instantiate("Fuzz", root))
    for (int i = 0; i < 3; ++i) Engine::Frame();
  Engine::BuildDrawList();
  Engine::Clear();
  ForgetTemplates();
  return 0;
}
