#include "engine/Text.h"
#include "framework/WindowBase.h"

// Explains something. Arguments: the title and the text, as the player reads them.
class UIHelpPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    textTitle->SetText(Arg<std::string>(0));
    textContent->SetText(Arg<std::string>(1));
  }
  FIELDS_OF(WindowBase, textTitle, textContent)

 private:
  Bound<Text> textTitle, textContent;
};
EXPORT_CLASS(UIHelpPop)
