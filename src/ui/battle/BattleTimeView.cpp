#include "ui/battle/BattleTimeView.h"

#include "engine/Tween.h"
#include "framework/Util.h"

void BattleTimeView::Show(int seconds) {
  textNum->SetText(seconds < 1 ? Util::GetLocalize("battle_start") : std::to_string(seconds));
  object->SetActive(true);
  Tween::Stop(object);
  Tween::Scale(object, 1).From(3).For(.2f).Ease(EEase::InExpo);
  Tween::Sequence(object)
      .Then(Tween::Fade(object, 1).From(0).For(.2f))
      .Then(Tween::Fade(object, 0).For(.2f).After(.6f))
      .OnDone([this] { Hide(); });
}
EXPORT_CLASS(BattleTimeView)
