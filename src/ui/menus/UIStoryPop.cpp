#include "config/Levels.h"
#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/Text.h"
#include "framework/WindowBase.h"

// A small story, picture by picture. A tap leads to the next one at once. Arguments: its name in the template, and the
// level on whose island it happens.
class UIStoryPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    const auto name = Arg<std::string>(0);
    if (const LevelCfg* level = LevelConfig::Get(Arg<int>(1))) island->SetSprite(level->Icon);
    for (const auto& story : stories) {
      story->SetActive(story->Name() == name);
      if (story->IsActiveSelf()) Start(shown, Tell(*story));
    }
  }
  void OnClickNext() { _isTapped = true; }

  FIELDS_OF(WindowBase, island, stories)
  ACTIONS(&UIStoryPop::OnClickNext)

 private:
  // A look at the picture, and the sentence without haste. An ideograph has three bytes, and says as much as three
  // letters.
  static double TimeToRead(const Object& scene) {
    constexpr double LOOK = 1.2, BYTE = .045;
    return LOOK + BYTE * static_cast<double>(scene.Find("text")->Get<Text>()->text.size());
  }
  // What was there stays, and only the sentence changes.
  Task<> Tell(const Object& story) {
    for (Object* scene : story.Children()) scene->SetActive(false);
    for (Object* scene : story.Children()) {
      scene->SetActive(true);
      for (Object* part : scene->Children()) {
        Tween::Stop(part);
        Tween::Scale(part, 1).From(0).For(.25f).Ease(EEase::OutBack).Unscaled();
      }
      _isTapped = false;
      const double end = GameTime::UnscaledNow() + TimeToRead(*scene);
      co_await Until([this, end] { return _isTapped || GameTime::UnscaledNow() >= end; });
      if (scene != story.Children().back()) scene->Find("text")->SetActive(false);
    }
    Close();
  }

  Bound<Image> island;
  std::vector<Bound<Object>> stories;
  bool _isTapped = false;
};
EXPORT_CLASS(UIStoryPop)
