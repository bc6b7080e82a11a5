#include "engine/Layout.h"
#include "engine/Screen.h"
#include "engine/ShowRows.h"
#include "framework/WindowBase.h"
#include "player/Popups.h"
#include "ui/parts/RewardItemView.h"

// A bubble at something that was touched. Arguments: TipsData, where that is, an EArrowType.
class UITipsPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    const auto data = Arg<TipsData>(0);
    textTitle->SetText(data.Title);
    goRewardRoot->SetActive(!data.ListReward.empty());
    goTipsRoot->SetActive(!data.ListTips.empty());
    ShowRows(rewardTemp, data.ListReward);
    ShowRows(textTipsTemp, data.ListTips, [](Text& row, const std::string& line) { row.SetText(line); });
    Layout::Rebuild(object);
    Place(Arg<glm::vec2>(1), HasArg<EArrowType>(2) ? Arg<EArrowType>(2) : EArrowType::Top);
  }

  FIELDS_OF(WindowBase, bubble, arrow, textTitle, goRewardRoot, goTipsRoot, rewardTemp, textTipsTemp)

 private:
  // The bubble stays on the screen, its arrow at the thing. Below the upper edge it has no room above that.
  void Place(glm::vec2 at, EArrowType type) {
    constexpr float GAP = 56, MARGIN = 12;
    const glm::vec2 place = object->ToLocal(at);
    const float top = Screen::Size().y / 2 - Screen::Unsafe().top - MARGIN;
    const bool isAbove = type != EArrowType::Bottom && place.y + GAP + bubble->Size().y <= top;
    const float room = std::max(0.f, (Screen::Size().x - bubble->Size().x) / 2 - MARGIN);
    bubble->pivot = {.5f, isAbove ? 0.f : 1.f};
    bubble->position = {std::clamp(place.x, -room, room), place.y + (isAbove ? GAP : -GAP)};
    arrow->SetActive(type != EArrowType::Hide);
    arrow->position = {place.x, place.y + (isAbove ? GAP : -GAP)};
    arrow->rotation = isAbove ? 0.f : 180.f;
  }

  Bound<Object> bubble, arrow, goRewardRoot, goTipsRoot;
  Bound<Text> textTitle, textTipsTemp;
  Bound<RewardItemView> rewardTemp;
};
EXPORT_CLASS(UITipsPop)
