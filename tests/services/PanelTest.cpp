/*
 * Operates the testers' panel KVUIGm as a finger would, and checks the hints and loading covers of
 * KorvoSDK in the same scene. The tests look up objects by path, tap them or write into them, let
 * the game run a moment and then read texts, the profile in KVDUserData or what the device has
 * heard. The fixture opens the panel on its player page; other pages are reached through their
 * tabs first. Strategy tests hand their own places and items to KVOPStrategy before they use them.
 */
#include <gtest/gtest.h>

#include "engine/InputField.h"
#include "engine/Pointer.h"
#include "engine/ProgressBar.h"
#include "engine/RecycleList.h"
#include "engine/Screen.h"
#include "engine/Text.h"
#include "framework/SdkManager.h"
#include "services/actions/KorvoSDK.h"
#include "services/base/KVLog.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/panel/KVUIGm.h"
#include "services/profile/KVDUserData.h"
#include "services/strategy/KVOPStrategy.h"
#include "services/time/KVUTime.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"
#include "tests/support/HeardByDevice.h"
#include "tests/support/Unreadable.h"

namespace {
using namespace Korvo;

// The order in the constructor matters: isDebug has to be set before KVLog::AskAgain, and both
// before KVUIGm::ShowUI, or the panel stays closed, as OnlyOpensForTestersAndClosesPageByPage
// shows.
class Panel : public testing::Test, protected HeardByDevice {
 protected:
  Panel() {
    OpenTables();
    HeardByDevice::Listen();
    StandIn::Instance().isDebug = true;
    KVLog::AskAgain();
    SdkManager::Instance();
    game.Run(.1f);
    KVUIGm::ShowUI();
    game.Run(.1f);
  }
  static Object* Find(const std::string& path) { return Scene::Find("KVUIGm/Content/" + path); }
  // False for an object that is missing as well as for one that is switched off. TextOf makes no
  // such check, so its path has to exist.
  static bool IsSeen(const std::string& path) { return Find(path) && Find(path)->IsActive(); }
  static std::string TextOf(const std::string& path) { return Find(path)->GetBelow<Text>()->text; }
  // As a finger would, wherever it has been scrolled to.
  void Tap(const std::string& path) {
    Object* found = Find(path);
    // A failed ASSERT leaves only this helper; the test itself goes on with its next line.
    ASSERT_TRUE(found) << path;
    for (const PointerCall call : {PointerCall::Down, PointerCall::Up, PointerCall::Click})
      Pointer::Send(found, call, {.over = found});
    game.Run(.1f);
  }
  void Write(const std::string& path, const std::string& text) {
    InputField* field = Find(path)->Get<InputField>();
    // Enter finishes the edit, and the new value is expected in the profile after that. The search
    // field of the log is set without it, as it filters while one types.
    field->Select();
    field->SetText(text);
    InputField::Press(EEditKey::Enter);
    game.Run(.1f);
  }
  static KVDUserData& My() { return KVDUserData::GetInstance(); }

  Game game;
};
// Each name is used twice, below tabs/ for the button and below pages/ for what it opens.
constexpr const char* PAGES[] = {"player", "strategy", "log", "status", "push", "vibration"};

TEST_F(Panel, IsReadableOnEveryPhone) {
  // 90'061 seconds are 1 day, 1 hour, 1 minute and 1 second, so no part of the time shown is zero.
  My().AddPush(1, KVUTime::Instance().GetLocalTimestamp(90'061), 86'400);
  // The W's offer no place to break the line, and the words after them do.
  KVLog::Log_Push(std::string(300, 'W'), " and a long text that goes on and on until it needs a second line");
  for (const glm::ivec2 phone : {glm::ivec2{720, 1280}, {720, 1600}}) {
    Screen::SetWindow(phone);
    // PAGES ends with vibration, so that page is still open when its editor is checked next.
    for (const std::string page : PAGES) {
      Tap("tabs/" + page);
      EXPECT_TRUE(IsSeen("pages/" + page));
      for (const std::string& fault : FindUnreadable(*Scene::Find("KVUIGm"))) ADD_FAILURE() << page << ": " << fault;
    }
    Tap("pages/vibration/scroll/rows/main/btn_new");
    for (const std::string& fault : FindUnreadable(*Scene::Find("KVUIGm"))) ADD_FAILURE() << fault;
    Tap("pages/vibration/scroll/rows/editor/end/btn_back");
    Tap("tabs/log");
    Tap("pages/log/btn_read");
    for (const std::string& fault : FindUnreadable(*Scene::Find("KVUIGm"))) ADD_FAILURE() << fault;
    // This closes only the lines that were being read, so the panel is still open for the next
    // phone.
    Tap("btn_close");
  }
  Screen::SetWindow(Screen::SMALLEST);
}

TEST_F(Panel, APageThatIsOpenedAgainListsNothingTwice) {
  My().AddPush(1, KVUTime::Instance().GetLocalTimestamp(90'061), 86'400);
  KVLog::Log_Push("a line");
  for (const std::string page : PAGES) {
    // Going by way of the player page makes the panel open the page anew for each count. Rows that
    // were added again instead of replaced would make the second count larger.
    const auto count = [&] {
      Tap("tabs/player");
      Tap("tabs/" + page);
      std::vector<Text*> texts;
      Find("pages/" + page)->CollectBelow(texts);
      return std::count_if(texts.begin(), texts.end(), [](const Text* text) { return text->object->IsActive(); });
    };
    const auto before = count();
    EXPECT_EQ(count(), before) << page;
  }
}

TEST_F(Panel, OnlyOpensForTestersAndClosesPageByPage) {
  // Taken while the panel is open on its player page. Equal counts after closing mean that
  // whatever the log and status pages started has ended, too.
  const std::size_t tasksBefore = Tasks::Count();
  Tap("tabs/log");
  Tap("pages/log/btn_read");
  ASSERT_TRUE(IsSeen("lines"));
  // Each tap goes back one step: from the lines to the log page, from there to the player page,
  // and from the player page out of the panel.
  Tap("btn_close");
  EXPECT_FALSE(IsSeen("lines"));
  EXPECT_TRUE(IsSeen("pages/log"));
  Tap("btn_close");
  EXPECT_TRUE(IsSeen("pages/player"));
  Tap("tabs/status");
  Tap("btn_close");
  Tap("btn_close");
  EXPECT_FALSE(Scene::Find("KVUIGm")->IsActive());
  EXPECT_EQ(Tasks::Count(), tasksBefore) << "closed it costs something";

  StandIn::Instance().isDebug = false;
  KVLog::AskAgain();
  KVUIGm::ShowUI();
  EXPECT_FALSE(Scene::Find("KVUIGm")->IsActive());
}

TEST_F(Panel, ValuesMayBeWritten) {
  const std::string level = "pages/player/list/Content/u_lv_max/value";
  Write(level, "12");
  EXPECT_EQ(My().u_lv_max, 12);
  // What is no number is refused: the profile keeps 12, and the field goes back to it.
  Write(level, "many");
  EXPECT_EQ(My().u_lv_max, 12);
  EXPECT_EQ(Find(level)->Get<InputField>()->text, "12");
  // Scrolling to both ends takes the row out of sight and back, so its text has to come from the
  // profile again.
  for (float end : {0.f, 1.f}) {
    Find("pages/player/list")->Get<RecycleList>()->SetNormalized({0, end});
    game.Run(.1f);
  }
  EXPECT_EQ(Find(level)->Get<InputField>()->text, "12") << "when he comes back to it";
  EXPECT_FALSE(IsSeen("pages/player/list/Content/days_played/value"));
}

TEST_F(Panel, ReadsLinesInPages) {
  KVUText& kept = KVUText::Instance();
  // Lines written while the panel was set up would shift the numbers expected below.
  kept.RemoveText(std::vector<std::string>{KVUText::ALL});
  for (int i = 0; i < 1200; ++i) KVLog::Log_Game("line ", i);
  KVLog::Log_Push("<color=red>from outside</color>");
  Tap("tabs/log");
  Tap("pages/log/scroll/rows/services/Game");
  Tap("pages/log/btn_read");
  const std::string page = "lines/foot/pages/page", next = "lines/foot/pages/btn_next";
  EXPECT_EQ(TextOf(page), "1 of 3");
  Tap(next);
  EXPECT_EQ(TextOf(page), "2 of 3");
  EXPECT_EQ(TextOf("lines/list/Content/row_0/text"), "Game: line 500");
  // A held button turns more than one page: 1.2 seconds lead from page 1 to page 3. The Click that
  // follows Up, as with a real finger, must not lead beyond the last page.
  const auto hold = [&](float seconds) {
    Pointer::Send(Find(next), PointerCall::Down, {});
    game.Run(seconds);
    Pointer::Send(Find(next), PointerCall::Up, {});
    Pointer::Send(Find(next), PointerCall::Click, {});
  };
  Tap("lines/foot/pages/btn_before");
  hold(1.2f);
  EXPECT_EQ(TextOf(page), "3 of 3");
  Tap(next);
  EXPECT_EQ(TextOf(page), "3 of 3");
  Tap("lines/foot/btn_bottom");
  EXPECT_EQ(Find("lines/list")->Get<RecycleList>()->Normalized().y, 0);

  Find("lines/search")->Get<InputField>()->SetText("LINE 119");
  EXPECT_EQ(Find("lines/list")->Get<RecycleList>()->Count(), 11);  // 119 and 1190 to 1199
  EXPECT_FALSE(IsSeen("lines/foot/pages"));

  Tap("lines/foot/btn_clear");
  EXPECT_FALSE(IsSeen("lines"));
  // Only the service whose lines were being read is cleared; the line of Push written above is
  // still kept.
  EXPECT_EQ(kept.GetText("Game"), "");
  EXPECT_NE(kept.GetText("Push"), "");
  // What is kept nowhere takes nothing along.
  Channel::Raise(CODE_SHOW_LOG, "just this");
  ASSERT_TRUE(IsSeen("lines"));
  Tap("lines/foot/btn_clear");
  EXPECT_NE(kept.GetText("Push"), "");
}

TEST_F(Panel, AsksThePlacesOfTheGame) {
  KVOPStrategy::Instance().Use(
      {.OPSITEMLIST = {{.ID = "gift", .ACTION = "opsEvent", .INFO = "{UI=gift}", .GROUP = "gift"}},
       .OPSNODE = {{.NODE = "menu", .CONDITION = "{u_lv_max>=3}", .STRATEGY = "{gift=1}"}}});
  const std::string rows = "pages/strategy/scroll/rows/";
  Tap("tabs/strategy");
  Tap(rows + "places/menu");
  // u_lv_max is still below 3, so the place has nothing to offer, and its first row names the
  // condition.
  EXPECT_TRUE(TextOf("lines/list/Content/row_0/text").find("u_lv_max") != std::string::npos);
  Tap("btn_close");
  // This field adds levels, 0 + 3 = 3, while to_level names the level to play next: it shows 4,
  // and writing 10 there leaves u_lv_max at 9.
  Write(rows + "more_levels/count", "3");
  EXPECT_EQ(My().u_lv_max, 3);
  EXPECT_EQ(Find(rows + "to_level/level")->Get<InputField>()->text, "4");
  Write(rows + "to_level/level", "10");
  EXPECT_EQ(My().u_lv_max, 9);

  // With u_lv_max at 9 the condition of the menu holds, so asking the place now opens a window for
  // gift, which has been shown once and has times still at 0.
  Tap(rows + "actions/click");
  Tap(rows + "places/menu");
  const KVOPSLoopModel* window = My().GetEffectiveTime("gift");
  ASSERT_TRUE(window);
  EXPECT_EQ(window->showCount, 1);
  EXPECT_EQ(window->times, 0);
  Tap("btn_close");
  Tap(rows + "modes/node_list");
  // One mode switches the other off, and a second tap on the same one leaves neither on.
  Tap(rows + "modes/item_list");
  EXPECT_FALSE(Find(rows + "modes/node_list")->Get<Toggle>()->on);
  Tap(rows + "modes/item_list");
  EXPECT_FALSE(Find(rows + "modes/item_list")->Get<Toggle>()->on);

  KVOPStrategy::Instance().Use(
      {.OPSITEMLIST = {{.ID = "gift", .ACTION = "opsEvent", .GROUP = "gift"},
                       {.ID = "ask", .ACTION = "opsEvent", .GROUP = "ask"}},
       .OPSNODE = {{.NODE = "main_1", .STRATEGY = "{gift=1}"}, {.NODE = "main_2", .STRATEGY = "{ask=1}"}}});
  // With this mode on, the summary lists what the run through main_1 and main_2 came upon, in the
  // order of the places.
  Tap(rows + "modes/pop_list");
  KorvoSDK::OPSPopMainList();
  EXPECT_NE(Find(rows + "summary")->Get<Text>()->text.find("gift, ask"), std::string::npos);

  Tap(rows + "levels/start");
  Tap(rows + "levels/fail");
  EXPECT_EQ(My().u_lv_times_failed, 1);
}

TEST_F(Panel, ComposesPatterns) {
  const std::string main = "pages/vibration/scroll/rows/main/", editor = "pages/vibration/scroll/rows/editor/";
  Tap("tabs/vibration");
  Tap(main + "btn_new");
  Tap(editor + "end/btn_save");
  Tap(main + "own/pattern_0/btn_play");
  // Said hands over only what has come since it was last asked for this code, so each comparison
  // expects a single pattern, although it is played three times.
  EXPECT_EQ(Said(CODE_VIBRATE_PATTERN), (std::vector<std::string>{"100-125-0"}));
  Tap(main + "own/pattern_0/btn_edit");
  Tap(editor + "try/btn_add");
  Find(editor + "segments/segment_1/rows/length/slider")->Get<Slider>()->SetValue(900);
  // Going back drops the new segment, so the pattern plays as before. Saving puts the segment
  // behind a semicolon and changes pattern_0 itself instead of adding a pattern_1.
  Tap(editor + "end/btn_back");
  Tap(main + "own/pattern_0/btn_play");
  EXPECT_EQ(Said(CODE_VIBRATE_PATTERN), (std::vector<std::string>{"100-125-0"}));
  Tap(main + "own/pattern_0/btn_edit");
  Tap(editor + "try/btn_add");
  Find(editor + "segments/segment_1/rows/length/slider")->Get<Slider>()->SetValue(900);
  Tap(editor + "end/btn_save");
  Tap(main + "own/pattern_0/btn_play");
  EXPECT_EQ(Said(CODE_VIBRATE_PATTERN), (std::vector<std::string>{"100-125-0;100-125-500"}));
  EXPECT_FALSE(IsSeen(main + "own/pattern_1"));
}

TEST_F(Panel, HintsDoNotLieOnEachOther) {
  const auto places = [] {
    // Scene::Find gives one hint only, so the others of that name are collected among the children
    // of its parent.
    std::vector<float> all;
    for (const Object* child : Scene::Find("KVHinit")->Parent()->Children())
      if (child->Name() == "KVHinit") all.push_back(child->position.y);
    return all;
  };
  // Two hints come at the same moment and the third a second later; in both cases the older one
  // has to lie more than 88 above the next.
  for (const char* text : {"one", "two"}) KorvoSDK::KestroHint(text);
  game.Run(1);
  KorvoSDK::KestroHint("three");
  ASSERT_EQ(places().size(), 3u);
  for (int i = 0; i < 2; ++i) EXPECT_GT(places()[i], places()[i + 1] + 88);
  game.Run(2.1f);
  EXPECT_FALSE(Scene::Find("KVHinit"));
}

// What keeps fingers off meanwhile goes with the answer, and one day without it.
TEST_F(Panel, WaitsUntilThePhoneIsDone) {
  // The device gives no answer by itself, so the cover has to last until PlatformCallBack brings
  // one.
  StandIn::Instance().answers[CODE_PUSH_ASK] = "";
  Tap("tabs/push");
  Tap("pages/push/scroll/rows/permission/btn_ask");
  game.Run(5);
  EXPECT_TRUE(KorvoSDK::KestroIsLoading());
  KorvoSDK::PlatformCallBack("2049,True");
  EXPECT_FALSE(KorvoSDK::KestroIsLoading());

  KorvoSDK::KestroLoading(true);
  Life life;
  // CloseAdLoading is a task that runs on life, so life has to last until the cover has gone,
  // about a second later.
  Start(life, KorvoSDK::CloseAdLoading());
  game.Run(.9f);
  EXPECT_TRUE(KorvoSDK::KestroIsLoading());
  game.Run(.2f);
  EXPECT_FALSE(KorvoSDK::KestroIsLoading());
  KorvoSDK::KestroLoading(true, true);
  EXPECT_FALSE(Scene::Find("KVUILoading/loading/icon")->IsActive());
  game.Run(61);
  EXPECT_FALSE(KorvoSDK::KestroIsLoading());

  KorvoSDK::KestroVideoLoading(true);
  EXPECT_TRUE(KorvoSDK::KestroIsAdLoading());
  game.Run(6);
  EXPECT_FALSE(KorvoSDK::KestroIsAdLoading()) << "it goes by itself";
}

TEST_F(Panel, SetsNotificationsAnew) {
  KVOPStrategy::Instance().Use(
      {.PUSHLIST = {{.NODE = "away",
                     .ID = 1,
                     .GROUP = "away",
                     .REPEATING = "day:20-0",
                     .LOOP = "yes",
                     .INFO = "{title=a},{content=b}"},
                    {.NODE = "gift", .ID = 2, .GROUP = "gift", .REPEATING = "60", .INFO = "{title=a},{content=b}"}}});
  const std::int64_t now = KVUTime::Instance().GetLocalTimestamp();
  My().m_List_Push.clear();
  My().AddPush(2, now - 5, 0);
  My().AddPush(1, now + 3600, 86'400);
  KVOPushMgr::Instance().SetLanguage("pl-PL");
  Tap("tabs/push");
  EXPECT_TRUE(Find("pages/push/scroll/rows/languages/en")->Get<Toggle>()->on) << "what he reads for want of Polish";
  const std::string records = "pages/push/scroll/rows/records/";
  // The gift was due 5 seconds ago and does not repeat, so it is dropped; the other one is still
  // an hour ahead.
  EXPECT_EQ(My().m_List_Push.size(), 1u);
  EXPECT_EQ(Find(records + "away/interval")->Get<InputField>()->text, "every 1d 0h 0m");
  // Takes out what was sent so far, so that the next check sees only what the writing causes.
  Said(CODE_PUSH_SEND);
  Write(records + "away/start", "soon");
  EXPECT_TRUE(Said(CODE_PUSH_SEND).empty());
  // A plain number means seconds from now. The record is kept as time&interval, and the interval
  // stays as it was.
  Write(records + "away/start", "30");
  EXPECT_EQ(My().m_List_Push.front().value, fmt::format("{}&86400", KVUTime::Instance().GetLocalTimestamp(30)));
  Write(records + "away/interval", "120");
  // 120 seconds are too short to repeat a notification, so the interval is raised to 900, a
  // quarter of an hour.
  EXPECT_TRUE(My().m_List_Push.front().value.ends_with("&900"));
}
}  // namespace
