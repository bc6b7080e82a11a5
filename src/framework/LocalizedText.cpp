#include "engine/Text.h"
#include "framework/GameEvents.h"
#include "framework/Util.h"

// A text that never changes but with the language: <LocalizedText key="btn_ok" style="button"/>. Bind it as a Text.
// Without a key it is a plain one, for shared templates.
class LocalizedText final : public Text {
 public:
  TextKey key;
  FIELDS_OF(Text, key)

  void OnEnabled() override {
    if (key.empty()) return;
    SetText(Util::GetLocalize(key));
    GlobalEvent::AddEvent<EGameEvent::LanguageChange>(active, [this] { SetText(Util::GetLocalize(key)); });
  }
};
EXPORT_CLASS(LocalizedText)
