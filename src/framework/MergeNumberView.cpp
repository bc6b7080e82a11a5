#include "framework/MergeNumberView.h"

void MergeNumberView::Show(int num) {
  std::string text;
  if (num >= 1) {
    text = R"(<voffset=-0.06em><size=80%><sprite name="zd_hc_x"></size></voffset><space=0.1em>)";
    for (const char digit : std::to_string(num)) text += fmt::format(R"(<sprite name="zd_hc_{}">)", digit);
  }
  textNum->SetText(text);
}

EXPORT_CLASS(MergeNumberView)
