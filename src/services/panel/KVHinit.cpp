#include "services/panel/KVHinit.h"

#include "engine/Template.h"
#include "engine/Text.h"
#include "engine/Tween.h"
#include "services/panel/KVUIGm.h"

namespace Korvo {
void KVHinit::ShowUI(const std::string& text) {
  constexpr float WAY = 120, SECONDS = 2;
  Object* toast = KVUIGm::host ? Instantiate("KVHinit", KVUIGm::host()) : nullptr;
  if (!toast) return;
  toast->GetBelow<Text>()->SetText(text);
  Tween::MoveY(toast, toast->position.y + WAY).For(SECONDS).Ease(EEase::InOutSine).Unscaled();
  Tween::Fade(toast, 0).For(SECONDS).Ease(EEase::InOutSine).Unscaled().OnEnd([toast = Ref(toast)] {
    if (toast) toast->Destroy();
  });
}
}  // namespace Korvo
