#include "engine/Text.h"
#include "framework/GameEvents.h"
#include "framework/Util.h"

// A text that never changes but with the language: <LocalizedText key="btn_ok" style="button"/>. Bind it as a Text.
class LocalizedText final : public Text {
 public:
  TextKey key;
  FIELDS_OF(Text, key)

  void OnEnabled() override {
    SetText(Util::GetLocalize(key));
    GlobalEvent::AddEvent<EGameEvent::LanguageChange>(active, [this] { SetText(Util::GetLocalize(key)); });
  }
};
EXPORT_CLASS(LocalizedText)
