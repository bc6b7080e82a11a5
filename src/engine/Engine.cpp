#include "engine/Engine.h"

#include "engine/ClipFamily.h"
#include "engine/Collider.h"
#include "engine/Font.h"
#include "engine/Layout.h"
#include "engine/Object.h"
#include "engine/Pack.h"
#include "engine/Pictures.h"
#include "engine/Pointer.h"
#include "engine/Renderer.h"
#include "engine/Retire.h"
#include "engine/Sound.h"
#include "engine/Store.h"
#include "engine/Task.h"
#include "engine/Template.h"
#include "engine/TextLayout.h"
#include "engine/Time.h"
#include "engine/Tween.h"

namespace Engine {
namespace {
std::function<void()> update, lateUpdate, save;
DrawList list;
}  // namespace

void SetUpdate(std::function<void()> before, std::function<void()> after, std::function<void()> last) {
  update = std::move(before);
  lateUpdate = std::move(after);
  save = std::move(last);
}

bool LoadContent() {
  const Pack& pack = GamePack();
  NameColours(pack.FindText("colours"));
  bool isComplete = LoadPictures(pack);
  isComplete &= Fonts::Load(pack);
  std::size_t place = 0;
  if (std::string problem = ReadTextStyles(pack.FindText("text_styles"), place); !problem.empty()) {
    Log::Error("text styles: {0}", problem);
    isComplete = false;
  }
  for (std::string_view entry : pack.Names("clips/"))
    for (const auto& note : ReadClips(pack.FindText(entry)).problems) {
      Log::Error("{0}: {1}", entry, note.text);
      isComplete = false;
    }
  CheckNames("Clips", HasClips);
  CheckNames("Picture", [](std::string_view name) { return FindPicture(name) != nullptr; });
  CheckNames("Sound", Sound::Has);
  CheckNames("TextStyle", HasTextStyle);
  return isComplete;
}

std::string NextPart() {
  std::vector<std::string> wanted;
  for (PageSet gaps = list.Pictures() & ComingPages(); gaps; gaps &= gaps - 1)
    wanted.push_back(fmt::format("page/{}", std::countr_zero(gaps)));
  return GamePack().NextPart(wanted);
}

std::string AddContent(const std::string& path) {
  Pack part;
  if (std::string problem = part.Open(path); !problem.empty()) return problem;
  const bool hasLetters = part.Contains("font/cjk");
  GamePack().Cover(std::move(part));
  if (hasLetters) Fonts::LoadMore(GamePack());
  LookForPages(GamePack());
  Sound::PlayWhatCame();
  return {};
}

void Frame() {
  GameTime::Step();
  if (update) update();
  Scene::StepFrame();
  Tween::Step();
  Tasks::StepFrame();
  Collisions::Step();
  if (lateUpdate) lateUpdate();
  Scene::StepLateFrame();
  Scene::EndFrame();
  DeleteRetired();
  Layout::Step();
  Tasks::StepEndOfFrame();
  Pointer::EndFrame();
  if (save) save();
  GameStore().Commit();
}

const DrawList& BuildDrawList() {
  static long before = 0;
  Camera::DrawAll(list, static_cast<int>(GameTime::Frame() - std::exchange(before, GameTime::Frame())));
  return list;
}

void Clear() {
  Tasks::Clear();
  Tween::Clear();
  Scene::Clear();
  Pointer::Clear();
  SetUpdate({}, {}, {});
  GameTime::Reset();
}
}  // namespace Engine
