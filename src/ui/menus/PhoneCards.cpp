/*
 * Holds two windows that show what a phone would show by itself. UIPhoneNotice slides a card in,
 * and Leave takes it out again after a wait, at a drag, or not at all if a tap closes the window
 * first. UIAchievementsPop makes one AchievementItem for each entry of its argument.
 */
#include "ui/menus/PhoneCards.h"

#include "engine/Image.h"
#include "engine/ProgressBar.h"
#include "engine/ShowRows.h"
#include "engine/Text.h"
#include "framework/Util.h"
#include "framework/WindowBase.h"

class UIPhoneNotice final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    const auto notice = Arg<PhoneNoticeData>(0);
    icon->SetSprite(notice.icon);
    title->SetText(notice.title);
    content->SetText(notice.content);
    constexpr float REST = -14;
    Tween::MoveY(card, REST).From({0, AWAY}).For(.35f).Ease(EEase::OutBack).With(shown).Unscaled();
    // The wait begins together with the slide, not after it, so the card rests for about 3.65 of
    // the 4 seconds.
    Start(shown, Leave(4));
  }
  void OnBeginDrag(const PointerEvent&) override { Start(shown, Leave(0)); }
  void OnClick() {
    // Copied out before Close, so that the call does not depend on the window any more. An empty
    // std::function would throw when called, hence the check.
    const auto touched = Arg<PhoneNoticeData>(0).touched;
    Close();
    if (touched) touched();
  }

  FIELDS_OF(WindowBase, card, icon, title, content)
  ACTIONS(&UIPhoneNotice::OnClick)

 private:
  static constexpr float AWAY = 260;
  // The window closes only after the card has gone; closing earlier would cut the movement short.
  Task<> Leave(double seconds) {
    co_await UnscaledSeconds(seconds);
    co_await Tween::MoveY(card, AWAY).For(.25f).Ease(EEase::InCubic).With(shown).Unscaled();
    Close();
  }
  Bound<Object> card;
  Bound<Image> icon;
  Bound<Text> title, content;
};
EXPORT_CLASS(UIPhoneNotice)

class AchievementItem final : public Component {
 public:
  void Show(const AchievementData& data) {
    icon->object->grey = data.isReached ? 0 : 1;
    tick->SetActive(data.isReached);
    title->SetText(data.name);
    content->SetText(data.content);
    // A goal above 0 also keeps the division below from dividing by zero. 30 steps of 120 fill the
    // bar to .25.
    const bool hasSteps = data.goal > 0 && !data.isReached;
    progress->object->SetActive(hasSteps);
    if (!hasSteps) return;
    progress->SetValue(static_cast<float>(data.steps) / static_cast<float>(data.goal));
    count->SetText(fmt::format("{}/{}", Extend::ToShort(data.steps), Extend::ToShort(data.goal)));
  }

  FIELDS_OF(Component, icon, tick, title, content, progress, count)

 private:
  Bound<Image> icon;
  Bound<Object> tick;
  Bound<Text> title, content, count;
  Bound<ProgressBar> progress;
};
EXPORT_CLASS(AchievementItem)

class UIAchievementsPop final : public WindowBase {
 public:
  void OnOpen() override {
    WindowBase::OnOpen();
    ShowRows(rowTemp, Arg<std::vector<AchievementData>>(0));
  }
  FIELDS_OF(WindowBase, rowTemp)

 private:
  Bound<AchievementItem> rowTemp;
};
EXPORT_CLASS(UIAchievementsPop)
