#include "config/Props.h"
#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/ShowRows.h"
#include "engine/Text.h"
#include "engine/Toggle.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/Popups.h"
#include "ui/Faces.h"
#include "ui/parts/CostItem.h"

// Asks before it takes a price, or shows where to get what is missing. Argument: CostBoxData.
class UICostBox final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    _data = Arg<CostBoxData>(0);
    const GetWayCfg* way = _data.GetWayID > 0 ? GetWayConfig::Get(_data.GetWayID) : nullptr;
    btnGoto->SetActive(way);
    goNeedIcon->object->SetActive(way);
    btnCancel->SetActive(!way && !_data.TextCancel.empty());
    btnOk->SetActive(!way && !_data.TextOk.empty());
    textCancel->SetText(_data.TextCancel);
    textOk->SetText(_data.TextOk);
    textTips->SetText(way ? Util::GetLocalize(way->Desc) : _data.TextTips);
    togSkip->object->SetActive(_data.CallbackSkip != nullptr);
    togSkip->SetOn(false, false);
    if (way) {
      goNeedIcon->SetSprite(PictureOf(*way));
      // A way that leads to many kinds of props shows none of them.
      constexpr std::size_t FEW = 2;
      costsRoot->SetActive(way->PropID.size() <= FEW);
      if (costsRoot->IsActiveSelf())
        ShowRows(costTemp, way->PropID, [](CostItem& item, int prop) { item.ShowHeld(prop); });
    } else {
      costsRoot->SetActive(_data.DicCost.size() > 0);
      ShowRows(costTemp, _data.DicCost);
    }
  }

  void OnClickCancel() { Answer(_data.CallbackCancel); }
  void OnClickOk() {
    if (BagModule::Instance().UseProp(_data.DicCost)) return Answer(_data.CallbackOk);
    Util::FloatTips("Common_PropLack");
    OnClickClose();
  }
  void OnClickGoto() {
    const int way = _data.GetWayID;
    OnClickClose();
    BagModule::GotoWay(way);
  }
  void OnSkip(bool on) { _data.CallbackSkip(on); }

  FIELDS_OF(WindowBase, textTips, textCancel, textOk, btnCancel, btnOk, btnGoto, goNeedIcon, costsRoot, costTemp,
            togSkip)
  ACTIONS(&UICostBox::OnClickCancel, &UICostBox::OnClickOk, &UICostBox::OnClickGoto, &UICostBox::OnSkip)

 private:
  Bound<Text> textTips, textCancel, textOk;
  Bound<Object> btnCancel, btnOk, btnGoto, costsRoot;
  Bound<Image> goNeedIcon;
  Bound<CostItem> costTemp;
  Bound<Toggle> togSkip;
  CostBoxData _data;
};
EXPORT_CLASS(UICostBox)
