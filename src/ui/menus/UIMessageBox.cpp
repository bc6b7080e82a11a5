#include "engine/Button.h"
#include "engine/Text.h"
#include "framework/WindowBase.h"
#include "player/Popups.h"

// A title, a text and up to two buttons. Argument: MessageBoxData.
class UIMessageBox final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    _data = Arg<MessageBoxData>(0);
    textTitle->SetText(_data.TextTitle);
    textContent->SetText(_data.TextContent);
    textCancel->SetText(_data.TextCancel);
    textOk->SetText(_data.TextOk);
    btnCancel->object->SetActive(!_data.TextCancel.empty());
    btnOk->object->SetActive(!_data.TextOk.empty());
  }
  void OnClickCancel() { Answer(_data.CallbackCancel); }
  void OnClickOk() { Answer(_data.CallbackOk); }

  FIELDS_OF(WindowBase, textTitle, textContent, textCancel, textOk, btnCancel, btnOk)
  ACTIONS(&UIMessageBox::OnClickCancel, &UIMessageBox::OnClickOk)

 private:
  Bound<Text> textTitle, textContent, textCancel, textOk;
  Bound<Button> btnCancel, btnOk;
  MessageBoxData _data;
};
EXPORT_CLASS(UIMessageBox)
