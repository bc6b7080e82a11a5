#include "engine/Text.h"
#include "framework/WindowBase.h"

// A short line that rises and fades; the next one takes its place. Argument: the text. Util::FloatTips opens it.
class UIFloatTips final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    txtTips->SetText(Arg<std::string>(0));
    Object* tips = rectTips;
    Tween::Stop(tips);
    Tween::Fade(tips, 1).From(0).For(.2f).Unscaled();
    Tween::MoveY(tips, 400).From({0, 190}).For(.2f).Ease(EEase::OutBack).Unscaled();
    Tween::Fade(tips, 0).After(1).For(.2f).Unscaled().OnDone([this] { Close(); });
  }

  FIELDS_OF(WindowBase, txtTips, rectTips)

 private:
  Bound<Text> txtTips;
  Bound<Object> rectTips;
};
EXPORT_CLASS(UIFloatTips)
