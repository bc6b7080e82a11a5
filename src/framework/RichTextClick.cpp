#include "engine/Pointer.h"
#include "engine/Text.h"
#include "framework/AudioManager.h"

// Clicks when a link of its text is touched that leads to a card: <link=buff_7>.
class RichTextClick final : public Component {
 public:
  void OnPointerClick(const PointerEvent& event) override {
    const Text* text = object->Get<Text>();
    std::string_view link = text ? text->LinkAt(event.world) : std::string_view();
    int buff = 0;
    if (!link.starts_with("buff_")) return;
    link.remove_prefix(5);
    if (ParseInt(link, buff)) AudioManager::ClickSound();
  }
};
EXPORT_CLASS(RichTextClick)
