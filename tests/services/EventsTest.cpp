#include <gtest/gtest.h>

#include <fstream>

#include "battle/core/BattleManager.h"
#include "battle/run/BattleModule.h"
#include "battle/run/LevelReport.h"
#include "config/Enums.h"
#include "engine/Json.h"
#include "framework/UIManager.h"
#include "player/ADManager.h"
#include "player/BagModule.h"
#include "player/ShopModule.h"
#include "services/actions/KorvoSDK.h"
#include "services/events/KVDEvent.h"
#include "services/native/StandIn.h"
#include "services/profile/KVDUserData.h"
#include "start/modules.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"

// Declared outside the unnamed namespace; inside it, the name would mean a different type from the
// window that is opened below.
class ShopWindow;

namespace {
using namespace Korvo;

constexpr int GEMS = 4002, AD = 2001;

std::vector<std::string> Between(std::string_view text, char mark) {
  std::vector<std::string> found;
  // Takes the marks in pairs and cuts off what was read, so a line with `a`, `b` gives a and b
  // without the text between them.
  for (std::size_t begin; (begin = text.find(mark)) != text.npos;) {
    const std::size_t end = text.find(mark, begin + 1);
    found.emplace_back(text.substr(begin + 1, end - begin - 1));
    text.remove_prefix(end + 1);
  }
  return found;
}

// Splits only the outermost level and keeps values as they are written. From {"a":"1","b":{"c":2}}
// come a with "1", quotes included, and b with {"c":2}. It counts on JSON without blanks, since a
// blank would become part of a name.
std::map<std::string, std::string> ReadMembers(std::string_view json) {
  std::map<std::string, std::string> members;
  std::string part, name;
  int depth = 0;
  for (std::size_t i = 0, isText = 0; i < json.size(); ++i) {
    const char c = json[i];
    if (c == '"' && json[i - 1] != '\\') isText = !isText;
    if (!isText && (c == '{' || c == '[') && ++depth == 1) continue;
    if (!isText && depth == 1 && c == ':') name = std::exchange(part, {});
    // Has to run before the depth is lowered below, or the last member would be lost at the
    // closing brace.
    if (!isText && depth == 1 && (c == ',' || c == '}'))
      members[name.substr(1, name.size() - 2)] = std::exchange(part, {});
    if (!isText && (c == '}' || c == ']')) --depth;
    if (depth > 1 || isText || (c != ':' && c != ',')) part += c;
  }
  return members;
}

// Hears every event as analysts do, and looks whether docs/events.md tells the truth about it.
class Events : public testing::Test {
 protected:
  Events() {
    std::ifstream in("docs/events.md");
    bool isCommon = false;
    for (std::string line; std::getline(in, line);) {
      // Never switched off again: from this heading to the end of the document, each name in a
      // table row is a field common to all events.
      isCommon |= line.starts_with("## What is in every event");
      const std::size_t first = line.find('|'), second = line.find('|', first + 1), third = line.find('|', second + 1);
      if (first == line.npos) continue;
      if (isCommon) {
        for (const std::string& field : Between(line, '`')) common.insert(field);
      } else if (line.starts_with("| `") && third + 1 < line.size()) {
        // The first cell may name several events, which then share the fields listed from the
        // third cell on.
        for (const std::string& event : Between(line.substr(first, second - first), '`'))
          own[event] = Between(line.substr(third), '`');
      }
    }
    // Set before a test begins, so events sent while the modules start are checked too.
    StandIn::Instance().heard = [this](int code, const std::string& msg) {
      if (code == CODE_EVENT) Check(msg);
    };
  }
  void Check(const std::string& json) {
    ASSERT_EQ(FindJsonError(json), json.npos) << json;
    auto members = ReadMembers(json);
    std::string name = members["event_name"];
    name = name.substr(1, name.size() - 2);
    members.erase("event_name");
    ASSERT_TRUE(own.contains(name)) << name;
    heard.insert(name);
    // A copy, because the question mark that makes a field optional is cut off and must still be
    // there for the next event of this name.
    for (std::string field : own[name]) {
      const bool isOptional = field.ends_with('?');
      if (isOptional) field.pop_back();
      // The erasing has to stand first. The other way round, an optional field would stay in the
      // map and be reported as unknown below.
      EXPECT_TRUE(members.erase(field) || isOptional) << name << " has no " << field;
    }
    for (const std::string& field : common) EXPECT_TRUE(members.erase(field)) << name << " has no " << field;
    for (const auto& [field, value] : members) ADD_FAILURE() << name << " has " << field << ", which nobody knows of";
  }

  Game game;
  std::set<std::string> common, heard;
  std::map<std::string, std::vector<std::string>> own;
};

// A player plays, watches and buys; what only a real phone tells comes from it.
TEST_F(Events, AreAsWritten) {
  OpenTables();
  StandIn& phone = StandIn::Instance();
  phone.showVideo = [](const std::string&, const auto& answer) { answer(true); };
  phone.sell = [](int, const auto& answer) { answer(EPaid::Yes); };
  // The player's modules start before the battles that use them.
  StartPlayerModules();
  BattleManager::Init();
  // Three battles end in three ways: won after going on and reviving, lost, and quit. They are the
  // 3 counted at the end of this test.
  BattleManager::Start(EBattleType::Main, 5);
  game.Run(1);
  BattleManager::Continue();
  BattleManager::Revive();
  BattleManager::Settle(true);
  BattleManager::Out();
  BattleManager::Start(EBattleType::Main, 10001);
  BattleManager::Settle(false);
  BattleManager::Out();
  BattleManager::Start(EBattleType::Main, 1);
  LevelReport::OnQuit();
  BattleManager::Out();
  UIManager::OpenPop<ShopWindow>(true, static_cast<int>(EShopType::Diamond));
  game.Run(.1f);
  ShopModule::Instance().Buy(GEMS);
  ADManager::ShowRewardAd(AD, {});
  game.Run(1);

  KVDEvent& events = KVDEvent::Instance();
  const KVDEvent::OpsEvent item{"rate", "rate", "main_1", ""};
  events.onOpsShow(item, {{"ops_extra", "menu"}});
  // What only the device can tell: the first carries its parts joined by &, the second is read for
  // its value.
  for (const char* line : {"280,ad&0.25&iap&unit&DE&2", "1040,type=event-value=spring"})
    Channel::PlatformCallBack(line);
  events.SendAllEvent();
  // The other direction: a documented event that this session does not cause is an error, so a new
  // row in the document needs a step above.
  for (const auto& [name, fields] : own) EXPECT_TRUE(heard.contains(name)) << name << " never comes";
  // Guards against a document whose heading or tables changed so that hardly any fields were
  // found.
  EXPECT_GT(common.size(), 50U);

  // He bought something for 99 cents.
  const KVDUserData& my = KVDUserData::GetInstance();
  EXPECT_EQ(my.u_iap_times, 1);
  EXPECT_EQ(my.u_iap_amount, .99);
  EXPECT_EQ(my.u_rfm_monetary, .99);
  EXPECT_EQ(my.c_iap_gap_lv, 0);
  EXPECT_EQ(my.USER_I_TIMES_PLAY, 3);
  EXPECT_EQ(KorvoSDK::GetParameterPortraitByInt("res_gem"), BagModule::Instance().GetPropNum(BagModule::DIAMOND));
}

// They leave at their pace, and all that are left when he leaves.
TEST_F(Events, AreNotLostWhenHeLeaves) {
  constexpr int MANY = 10'000;
  KorvoSDK::Init({});
  // Lets the events of the start leave before counting begins.
  game.Run(1);
  std::vector<std::string> left;
  StandIn::Instance().heard = [&](int code, const std::string& msg) {
    if (code == CODE_EVENT) left.push_back(msg);
  };
  for (int i = 0; i < MANY; ++i) KVDEvent::Instance().onStoreShow(std::to_string(i));
  game.Run(15);
  // One leaves about every 0.15 seconds, which makes 100 in 15 seconds; the rest is still waiting.
  EXPECT_NEAR(static_cast<double>(left.size()), 100, 2);
  // Going to the background empties the whole queue before the call returns, as there may be no
  // later chance.
  Channel::Raise(CODE_PAUSE);
  ASSERT_EQ(left.size(), std::size_t{MANY});
  // None is missing or doubled, and they leave in the order in which they were made.
  for (int i = 0; i < MANY; ++i)
    ASSERT_NE(left[static_cast<std::size_t>(i)].find(fmt::format(R"("store_node":"{}")", i)), std::string::npos) << i;

  KVDEvent::Instance().onStoreShow("back");
  game.Run(.1f);
  EXPECT_EQ(left.size(), std::size_t{MANY});
  game.Run(.3f);  // what changed of him goes first
  EXPECT_EQ(left.size(), std::size_t{MANY} + 1);
}

// A slow phone: of sixty pictures in a second he sees twenty, and now and then it stands still for half a second.
TEST_F(Events, TellHowSmoothlyALevelRuns) {
  KVDEvent& events = KVDEvent::Instance();
  std::string frames;
  StandIn::Instance().heard = [&](int code, const std::string& msg) {
    // Each event overwrites this, and one without the figures clears it, so it is the last event
    // sent that has to carry them.
    if (code == CODE_EVENT) frames = ReadMembers(msg)["lv_frames"];
  };
  events.onLvStart(1, "main", "1");
  // The figures are about real time and must not change when the game runs three times as fast.
  GameTime::SetSpeed(3);
  const auto play = [&](int seconds, int missed, double stop) {
    for (int i = 0; i < seconds; ++i) {
      // Sixty updates with 40 missed pictures stand for a second with 20 seen.
      GameTime::Behind().pictures += missed;
      GameTime::Behind().seconds += stop;
      for (int frame = 0; frame < 60; ++frame) events.UpdateFrame();
    }
  };
  play(10, 0, 0);
  play(10, 40, 0);
  events.onLvComplete();
  events.SendAllEvent();
  // Ten seconds at 60 and ten at 20 average 40, half of the time was slow, and 20 was the lowest.
  EXPECT_EQ(frames, R"({"average":"40","slow":"0.5","low":"20"})");
  events.onLvStart(1, "main", "1");
  play(5, 0, .5);
  events.onLvFailed();
  events.SendAllEvent();
  // Sixty pictures in 1.5 seconds are 40 a second, so time spent standing still has to count. The
  // other figures are left open.
  EXPECT_TRUE(frames.starts_with(R"({"average":"40")")) << frames;
}
}  // namespace
