#include "framework/MergeNumberView.h"

#include "engine/Tween.h"

void MergeNumberView::Show(int num) {
  std::string text;
  if (num >= 1) {
    text = R"(<voffset=-0.06em><size=80%><sprite name="zd_hc_x"></size></voffset><space=0.1em>)";
    for (const char digit : std::to_string(num)) text += fmt::format(R"(<sprite name="zd_hc_{}">)", digit);
  }
  textNum->SetText(text);
  Object* label = textNum->object;
  Tween::Stop(label);
  Tween::Scale(label, 1).From(1.5f).After(.3f).For(.1f).Ease(EEase::OutBack);
  Tween::Fade(label, 1).From(0).After(.3f).For(.1f).Ease(EEase::OutBack);
  Tween::Scale(label, 0).After(1.1f).For(.1f);
}

EXPORT_CLASS(MergeNumberView)
