#include <gtest/gtest.h>

#include <fstream>

#include "battle/controller/BattleModule.h"
#include "battle/core/BattleManager.h"
#include "engine/Json.h"
#include "services/actions/KVOPSItem.h"
#include "services/actions/KorvoSDK.h"
#include "services/events/KVDEvent.h"
#include "services/native/StandIn.h"
#include "services/profile/KVDUserData.h"
#include "tests/support/Content.h"
#include "tests/support/Game.h"

namespace {
using namespace Korvo;

std::vector<std::string> Between(std::string_view text, char mark) {
  std::vector<std::string> found;
  for (std::size_t begin; (begin = text.find(mark)) != text.npos;) {
    const std::size_t end = text.find(mark, begin + 1);
    found.emplace_back(text.substr(begin + 1, end - begin - 1));
    text.remove_prefix(end + 1);
  }
  return found;
}

std::map<std::string, std::string> ReadMembers(std::string_view json) {
  std::map<std::string, std::string> members;
  std::string part, name;
  int depth = 0;
  for (std::size_t i = 0, isText = 0; i < json.size(); ++i) {
    const char c = json[i];
    if (c == '"' && json[i - 1] != '\\') isText = !isText;
    if (!isText && (c == '{' || c == '[') && ++depth == 1) continue;
    if (!isText && depth == 1 && c == ':') name = std::exchange(part, {});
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
      isCommon |= line.starts_with("## What is in every event");
      const std::size_t first = line.find('|'), second = line.find('|', first + 1), third = line.find('|', second + 1);
      if (first == line.npos) continue;
      if (isCommon) {
        for (const std::string& field : Between(line, '`')) common.insert(field);
      } else if (line.starts_with("| `") && third + 1 < line.size()) {
        for (const std::string& event : Between(line.substr(first, second - first), '`'))
          own[event] = Between(line.substr(third), '`');
      }
    }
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
    for (std::string field : own[name]) {
      const bool isOptional = field.ends_with('?');
      if (isOptional) field.pop_back();
      EXPECT_TRUE(members.erase(field) || isOptional) << name << " has no " << field;
    }
    for (const std::string& field : common) EXPECT_TRUE(members.erase(field)) << name << " has no " << field;
    for (const auto& [field, value] : members) ADD_FAILURE() << name << " has " << field << ", which nobody knows of";
  }

  Game game;
  std::set<std::string> common, heard;
  std::map<std::string, std::vector<std::string>> own;
};

TEST_F(Events, AreAsWritten) {
  OpenTables();
  KorvoSDK::Init({});
  KVDEvent& events = KVDEvent::Instance();
  BattleManager::Init();
  BattleManager::Start(EBattleType::Main, 1);
  game.Run(1);
  BattleManager::Continue();
  BattleManager::Revive();
  BattleManager::Settle(true);
  BattleManager::Out();
  BattleManager::Start(EBattleType::Main, 10001);
  BattleManager::Settle(false);
  BattleManager::Out();
  events.onLvStart(3, "main", "1");
  events.onLvQuit();

  for (const char* line : {"280,ad&0.5", "280,ad&0.25&iap&unit&DE&2", "1313,ad_show&video&max",
                           "1313,ad_close&video&max", "1313,ad_reward&video&max", "1040,type=event-value=spring"})
    Channel::PlatformCallBack(line);
  const KVDEvent::OpsEvent item{"rate", "rate", "main_1", ""};
  events.onOpsShow(item, {{"ops_extra", "menu"}});
  events.onOpsClick(item);
  events.onOpsSuccess(item);
  events.onStoreShow("shop");
  events.onStoreClick("gems");
  events.onStoreSuccess();
  KVDUserData::GetInstance().m_ResLastCount = {{"res_coin", 5}};
  events.resResport();
  game.Run(1);
  events.SendAllEvent();
  for (const auto& [name, fields] : own) EXPECT_TRUE(heard.contains(name)) << name << " never comes";
  EXPECT_GT(common.size(), 50U);
}
}  // namespace
