#include "config/ConstValue.h"
#include "config/Props.h"
#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/InputField.h"
#include "engine/Text.h"
#include "engine/Utf8.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/BagModule.h"
#include "player/PlayerModule.h"
#include "player/PlayerName.h"
#include "ui/Faces.h"

// The player's name: the first change is free, the next ones have a price.
class UIChangeNamePop final : public WindowBase {
 public:
  void OnInit() override {
    WindowBase::OnInit();
    nameInput->validate = [](std::string_view text, std::size_t, char32_t added) -> char32_t {
      if (PlayerName::WidthOf(text) + PlayerName::WidthOf(added) <= ConstValue::NameLengthLimit) return added;
      Util::FloatTips("Name_Exceeds_Length");
      return 0;
    };
  }
  void OnOpen() override {
    WindowBase::OnOpen();
    nameInput->SetText(PlayerModule::Instance().Name(), false);
    OnNameChanged();
    const bool isFree = PlayerModule::IsRenameFree();
    buttonFree->object->SetActive(isFree);
    buttonCost->object->SetActive(!isFree);
    const auto [prop, cost] = ConstValue::RenameCost;
    if (const PropCfg* row = PropConfig::Get(prop)) costIcon->SetSprite(PictureOf(*row));
    costNum->SetText(fmt::format("{}", cost));
  }

  void OnNameChanged() {
    nameInput->SetText(PlayerName::Clean(nameInput->text), false);
    const std::string name = Wanted();
    const bool isNew = !name.empty() && name != PlayerModule::Instance().Name();
    buttonFree->SetInteractable(isNew);
    buttonCost->SetInteractable(isNew);
  }
  void ApplyFree() { Apply(true); }
  void ApplyCost() { Apply(false); }

  FIELDS_OF(WindowBase, nameInput, costIcon, costNum, buttonFree, buttonCost)
  ACTIONS(&UIChangeNamePop::OnNameChanged, &UIChangeNamePop::ApplyFree, &UIChangeNamePop::ApplyCost)

 private:
  std::string Wanted() const { return std::string(Trim(nameInput->text)); }
  void Apply(bool isFree) {
    const std::string name = Wanted();
    if (const std::string_view fault = PlayerName::FaultOf(name); !fault.empty()) return Util::FloatTips(fault);
    if (!isFree && !BagModule::Instance().IsEnough(PlayerModule::RenamePrice()))
      return Util::FloatTips("Common_PropLack");
    if (PlayerModule::Instance().Rename(name, isFree)) OnClickClose();
  }

  Bound<InputField> nameInput;
  Bound<Image> costIcon;
  Bound<Text> costNum;
  Bound<Button> buttonFree, buttonCost;
};
EXPORT_CLASS(UIChangeNamePop)
