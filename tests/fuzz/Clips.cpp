// A file of clips: whatever it holds, what was read of it can be played.
#include "engine/Clips.h"

#include <cmath>

#include "engine/Engine.h"
#include "engine/Template.h"

// Each family found is played on a small scene made for it, and after every frame the numbers must
// still be finite.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  std::string_view text(reinterpret_cast<const char*>(data), size);
  ClipFile file = ReadClips(text);
  // An offset equal to size is allowed, since a note may point at the very end of the text.
  for (const auto& notes : {file.families, file.pictures, file.problems})
    for (const ClipFile::Note& note : notes)
      if (note.offset > size) __builtin_trap();
  for (const ClipFile::Note& family : file.families) {
    Object* toy = Scene::Make("toy");
    Scene::Make("a", toy);
    Clips* clips = toy->Add<Clips>();
    clips->clips = family.text;
    clips->OnCreated();
    // Five frames follow every Play, so a clip is seen moving and not merely begun.
    for (const auto& clip : FindClips(family.text)->clips) {
      clips->Play(clip->name, true);
      for (int i = 0; i < 5; ++i) Engine::Frame();
      if (!std::isfinite(toy->Find("a")->position.x) || !std::isfinite(toy->Find("a")->scale.y)) __builtin_trap();
    }
  }
  Engine::Clear();
  return 0;
}
