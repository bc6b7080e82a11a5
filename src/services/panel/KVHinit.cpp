/*
 * Shows a short text that moves and fades for two seconds, then destroys its own object.
 */
#include "services/panel/KVHinit.h"

#include "engine/Template.h"
#include "engine/Text.h"
#include "engine/Tween.h"
#include "services/actions/KorvoSDK.h"

namespace Korvo {
void KVHinit::ShowUI(const std::string& text) {
  constexpr float WAY = 120, SECONDS = 2, GAP = 12;
  Object* toast = KorvoSDK::front ? Instantiate("KVHinit", KorvoSDK::front()) : nullptr;
  if (!toast) return;
  // With one still at y 0 and a height of 40, the new one starts no higher than -52.
  for (const Object* other : toast->Parent()->Children())  // below those that are still there
    if (other != toast && other->Name() == toast->Name())
      toast->position.y = std::min(toast->position.y, other->position.y - toast->size.y - GAP);
  toast->GetBelow<Text>()->SetText(text);
  Tween::MoveY(toast, toast->position.y + WAY).For(SECONDS).Ease(EEase::InOutSine).Unscaled();
  // Something else may have destroyed the toast by then, hence the Ref and the test.
  Tween::Fade(toast, 0).For(SECONDS).Ease(EEase::InOutSine).Unscaled().OnEnd([toast = Ref(toast)] {
    if (toast) toast->Destroy();
  });
}
}  // namespace Korvo
