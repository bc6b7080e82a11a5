/*
 * Writes the number as a row of sprites, one for each decimal digit, then moves the object so that
 * the word stays on the screen.
 */
#include "framework/MergeNumberView.h"

#include "engine/Screen.h"

void MergeNumberView::Show(int num) {
  std::string text;
  if (num >= 1) {
    text = R"(<voffset=-0.06em><size=80%><sprite name="zd_hc_x"></size></voffset><space=0.1em>)";
    for (const char digit : std::to_string(num)) text += fmt::format(R"(<sprite name="zd_hc_{}">)", digit);
  }
  textNum->SetText(text);

  constexpr float MARGIN = 12, BARS = 176;
  const glm::vec2 room = Screen::Size() / 2.f;
  // Half the room less margin and half the word: 360 - 12 - 100 = 248. The 0 keeps the bounds of
  // clamp in order when the word is too wide.
  const float most = std::max(0.f, room.x - MARGIN - word->ContentSize(0) / 2);
  glm::vec2& at = object->position;
  at = {std::clamp(at.x, -most, most), std::min(at.y, room.y - BARS - Screen::Unsafe().top)};
}

EXPORT_CLASS(MergeNumberView)
