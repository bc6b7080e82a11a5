#include <gtest/gtest.h>

#include "config/ConstValue.h"
#include "config/Texts.h"
#include "engine/Button.h"
#include "engine/Pointer.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "framework/PageScrollView.h"
#include "framework/SettingModule.h"
#include "framework/TimeHelper.h"
#include "framework/TimerView.h"
#include "player/PurchaseModule.h"
#include "tests/support/TemplateTest.h"
#include "ui/parts/RedTipsView.h"

namespace {
class WidgetsTest : public TemplateTest {};

TEST_F(WidgetsTest, ATimerCountsDownAndTellsItsEnd) {
  TimerView& timer = *Make("<TimerView><Text bind='txtTime'/></TimerView>")->Get<TimerView>();
  const std::string& text = timer.txtTime->text;
  int steps = 0, ends = 0;
  const TimerShow how{.format = "in {0}", .done = [&] { ++ends; }, .step = [&] { ++steps; }, .autoHide = true};
  timer.Show(10, ETimerText::Seconds, how);
  EXPECT_EQ(text, "in 10");
  game.Run(.9f);
  EXPECT_EQ(text, "in 10");
  game.Run(.2f);
  EXPECT_EQ(text, "in 9");
  game.Run(8);
  EXPECT_EQ(ends, 0);
  game.Run(3);
  EXPECT_EQ(ends, 1);
  EXPECT_EQ(steps, 10);
  EXPECT_FALSE(timer.object->IsActive());

  timer.Show(90, ETimerText::MS, {.done = [&] { ++ends; }});
  EXPECT_EQ(text, "01:30");
  timer.object->SetActive(false);
  timer.object->SetActive(true);
  game.Run(100);
  EXPECT_EQ(ends, 1) << "what was hidden forgets";
  timer.Show(2, ETimerText::HMS, {.done = [&] { timer.Show(50); }, .autoHide = true});
  game.Run(3);
  EXPECT_TRUE(timer.object->IsActive()) << "its end shows the next time";
  timer.Show(0);
  EXPECT_FALSE(timer.object->IsActive());

  timer.Show(3600);
  TimeHelper::SyncTimeStamp(TimeHelper::GetTimeStamp() + 1800);
  game.Run(1);
  EXPECT_EQ(text, "00:29:59") << "the phone slept for half an hour";
  const Life fight;
  GameTime::Pause(fight, "a window over it");
  for (int i = 0; i < 59; ++i) {
    TimeHelper::SyncTimeStamp(TimeHelper::GetTimeStamp() + 1);
    game.Run(GameTime::FRAME);
  }
  EXPECT_EQ(text, "00:29:00") << "a slow phone, one frame a second";
}

TEST_F(WidgetsTest, AnAdButtonTakesOneTapAtATime) {
  Object* window = Make(R"(<Canvas><Camera halfHeight="0"/><Button name="ad" size="90 90"
    AdButtonProtection.enabled="true"><Node name="sign" bind="goAd"/></Button></Canvas>)");
  const Object& ad = *window->Find("ad");
  int taps = 0;
  ad.Get<Button>()->clicked.Add(ad.life, [&] { ++taps; });
  Pointer::Tap(ad), Pointer::Tap(ad);
  EXPECT_EQ(taps, 1);
  game.Run(ConstValue::AdButtonDisableTime + .1f);
  Pointer::Tap(ad);
  EXPECT_EQ(taps, 2);
  EXPECT_TRUE(ad.Find("sign")->IsActive());

  const int gain[] = {static_cast<int>(EShopGainType::NoAdInDay)}, days[] = {1};
  PurchaseModule::Instance().AddGain(gain, days);
  EXPECT_FALSE(ad.Find("sign")->IsActive());
  game.Run(ConstValue::AdButtonDisableTime + .1f);
  Pointer::Tap(ad), Pointer::Tap(ad);
  EXPECT_EQ(taps, 4) << "without an ad there is nothing to wait for";
  TimeHelper::SyncTimeStamp(TimeHelper::GetZeroTimeStamp() + TimeHelper::DAY);
  GlobalEvent::DispatchEvent<EGameEvent::DayChange>();
  EXPECT_TRUE(ad.Find("sign")->IsActive()) << "there are ads again";
}

TEST_F(WidgetsTest, PagesTurnByAShortPull) {
  Object* window = Make(R"(<Canvas><Camera halfHeight="0"/><PageScrollView size="400 300"><Row>
    <Node size="400 300"/><Node size="400 300"/><Node size="400 300"/></Row></PageScrollView></Canvas>)");
  PageScrollView& pages = *window->GetBelow<PageScrollView>();
  int turns = 0;
  pages.turned.Add(pages.life, [&] { ++turns; });
  game.Run(.1f);
  EXPECT_EQ(pages.Count(), 3);
  const auto pull = [&](float way) {
    Pointer::Press(0, {360, 640});
    for (int i = 1; i <= 5; ++i) {
      Pointer::Move(0, {360 + way * static_cast<float>(i) / 5, 640});
      game.Run(.02f);
    }
    Pointer::Release(0, {360 + way, 640});
  };
  const struct {
    float way;
    int page;
  } CASES[] = {{-40, 0}, {-70, 1}, {40, 1}, {-390, 2}, {-300, 2}, {300, 1}, {-30, 1}};
  for (const auto& [way, page] : CASES) {
    pull(way);
    EXPECT_EQ(pages.Page(), page) << way;
    game.Run(.1f);
    Pointer::Press(0, {360, 640});  // stops it on its way
    game.Run(.02f);
    Pointer::Release(0, {360, 640});
    game.Run(.5f);
    EXPECT_NEAR(pages.Offset().x, 400 * page, .1f) << way;
  }
  EXPECT_EQ(turns, 3);

  // A second finger that comes and goes turns nothing.
  for (int finger : {0, 1}) {
    Pointer::Press(finger, {360, 640});
    for (float x : {340, 240}) Pointer::Move(finger, {x, 640});
  }
  Pointer::Release(1, {240, 640});
  EXPECT_EQ(turns, 3);
  Pointer::Release(0, {340, 640});
  game.Run(.5f);
  EXPECT_EQ(turns, 3);
  // It may go on alone, and the page stays under it.
  for (int finger : {0, 1}) Pointer::Press(finger, {360, 640});
  Pointer::Release(0, {360, 640});
  for (float x : {340, 320}) Pointer::Move(1, {x, 640});
  const float held = pages.Offset().x;
  game.Run(.5f);
  EXPECT_EQ(pages.Offset().x, held);
  Pointer::Release(1, {320, 640});
  pages.ChangePage(9, false);
  EXPECT_EQ(pages.Offset().x, 800);
}

TEST_F(WidgetsTest, ARedDotFollowsItsKind) {
  RedTipsView& dot = *Make("<RedTipsView redType='SHOP'/>")->Get<RedTipsView>();
  RedManager& reds = RedManager::Instance();
  const auto isSeen = [&] { return dot.object->alpha > 0; };
  EXPECT_FALSE(isSeen());
  reds.SetRed(ERedType::SHOP_BOX, true);
  EXPECT_TRUE(isSeen());
  dot.object->SetActive(false);
  reds.SetRed(ERedType::SHOP_BOX, false);
  dot.object->SetActive(true);
  EXPECT_FALSE(isSeen()) << "it looks again when it is shown";
  dot.isDailyCheck = true;
  dot.Show(ERedType::PASSPORT);
  EXPECT_TRUE(isSeen());
  reds.DailyCheck(ERedType::PASSPORT);
  EXPECT_FALSE(isSeen());
}

TEST_F(WidgetsTest, AFixedTextFollowsTheLanguage) {
  LanguageConfig::SetList({{.key = "hello", .en = "Hello", .de = "Hallo"}});
  SettingModule::Instance().SetLanguage(ELanguageType::English);
  Object* label = Make("<LocalizedText key='hello'/>");
  const Text& text = *label->Get<Text>();
  EXPECT_EQ(text.text, "Hello");
  SettingModule::Instance().SetLanguage(ELanguageType::German);
  EXPECT_EQ(text.text, "Hallo");
  label->SetActive(false);
  SettingModule::Instance().SetLanguage(ELanguageType::English);
  EXPECT_EQ(text.text, "Hallo");
  label->SetActive(true);
  EXPECT_EQ(text.text, "Hello");
  LanguageConfig::Instance().Clear();
}
}  // namespace
