#include "config/Props.h"
#include "engine/Button.h"
#include "engine/Image.h"
#include "engine/ShowRows.h"
#include "engine/Text.h"
#include "framework/Popups.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "player/BagModule.h"
#include "ui/menus/CostItem.h"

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
    if (way) {
      goNeedIcon->SetSprite(way->Atlas + "/" + way->Icon);
      // A way that leads to many kinds of props shows none of them.
      constexpr std::size_t FEW = 2;
      ShowRows(
          costTemp,
          way->PropID.size() <= FEW ? std::vector<int>(way->PropID.begin(), way->PropID.end()) : std::vector<int>(),
          [](CostItem& item, int prop) { item.ShowHeld(prop); });
    } else {
      ShowRows(costTemp, _data.DicCost,
               [](CostItem& item, const auto& cost) { item.Refresh(cost.first, cost.second); });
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

  FIELDS_OF(WindowBase, textTips, textCancel, textOk, btnCancel, btnOk, btnGoto, goNeedIcon, costTemp)
  ACTIONS(&UICostBox::OnClickCancel, &UICostBox::OnClickOk, &UICostBox::OnClickGoto)

 private:
  Bound<Text> textTips, textCancel, textOk;
  Bound<Object> btnCancel, btnOk, btnGoto;
  Bound<Image> goNeedIcon;
  Bound<CostItem> costTemp;
  CostBoxData _data;
};
EXPORT_CLASS(UICostBox)
