/*
 * Tells about one prop in a window: its face, name, description and the ways to get it. The
 * window's argument is the prop's id, which is looked up on opening; with an unknown id the texts
 * stay as they were.
 */
#include "config/Props.h"
#include "engine/ShowRows.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"
#include "ui/parts/RewardItemView.h"

// What a prop is good for and where it comes from. Argument: its PropCfg.
class PropPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    const PropCfg* row = PropConfig::Get(Arg<int>(0));
    if (!row) return;
    // A number of 0 makes the view leave its count out.
    rewardItemView->Show({row->ID, 0});
    title->SetText(Util::GetLocalize(row->Name));
    desc->SetText(Util::GetLocalize(row->Desc));
    goWays->SetActive(!row->GetAccess.empty());
    ShowRows(getTemp, row->GetAccess, [](Text& line, const TextKey& way) { line.SetText(Util::GetLocalize(way)); });
  }

  FIELDS_OF(WindowBase, rewardItemView, title, desc, goWays, getTemp)

 private:
  Bound<RewardItemView> rewardItemView;
  Bound<Text> title, desc, getTemp;
  Bound<Object> goWays;
};
EXPORT_CLASS(PropPop)
