/*
 * Checks the ground the services stand on: tables turned into JSON, numbers read out of foreign
 * texts, and the log that KVUText keeps in memory. The log and the channel are reached through
 * Instance(), so a test sets the state it needs before it logs. The switch that matters is
 * hasNativeSide: while it is on, a logged line is not kept.
 */
#include <gtest/gtest.h>

#include "services/base/KVLog.h"
#include "services/native/Channel.h"
#include "services/native/StandIn.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/Game.h"

namespace {
using namespace Korvo;

class ServicesBase : public testing::Test {
 protected:
  Game game;
};

TEST_F(ServicesBase, TablesTravelAsTexts) {
  const Table inner{{"x", 1}};
  // Plain values become quoted texts, .1f as 0.1 without the digits a double would add. A text
  // goes in unquoted only if it is JSON itself: [1] is, while {oops and {not json} stay texts.
  const Table table{{"n", 5},      {"half", .5},    {"tenth", .1f},    {"yes", true},         {"none", Value()},
                    {"in", inner}, {"json", "[1]"}, {"open", "{oops"}, {"odd", "{not json}"}, {"q\"", "a\"b\\\n"}};
  EXPECT_EQ(KVUtil::GetJsonByHashtable(table),
            R"({"n":"5","half":"0.5","tenth":"0.1","yes":"True","none":null,"in":{"x":"1"},"json":[1],"open":"{oops",)"
            R"("odd":"{not json}","q\"":"a\"b\\\n"})");
  EXPECT_EQ(KVUtil::GetJsonByHashtable(Table()), "{}");
  EXPECT_EQ(KVUtil::GetJsonByHashtable(std::vector<Table>{inner, inner}), R"([{"x":"1"},{"x":"1"}])");
  // A list of pairs becomes one object, and here a value that is JSON still stays a quoted text.
  EXPECT_EQ(KVUtil::GetJsonByList(std::vector<KVSKeySValueModel>{{"a", "{}"}, {"b", ""}}), R"({"a":"{}","b":""})");
}

TEST_F(ServicesBase, NumbersOutOfForeignTexts) {
  EXPECT_EQ(KVUtil::ParseInt(" -12 "), -12);
  EXPECT_EQ(KVUtil::ParseInt("12a"), 0);
  EXPECT_EQ(KVUtil::ParseDouble("nan"), 0);
  EXPECT_EQ(KVUtil::ParseFloat("1.5e2"), 150);
  EXPECT_FLOAT_EQ(KVUtil::GetFloatBy2Decimal(-1.239), -1.23f);
  // 19.99 has no exact binary form, so times 100 it can land just below 1999, and a plain cut
  // would lose a cent.
  for (const double price : {19.99, 34.98, 149.98}) EXPECT_EQ(KVUtil::GetFloatBy2Decimal(price), price);
  EXPECT_FLOAT_EQ(KVUtil::GetFloatToTruncateString("3.14159", 3), 3.141f);
  double sum = 1;
  // Amend replaces and does not add: 1 becomes 2.5, and the three texts that are no finite number
  // leave it there.
  for (const char* text : {"2.5", "nan", "-inf", "many"}) KVUtil::Amend({&TypeOf<double>::type, &sum}, text);
  EXPECT_EQ(sum, 2.5);
  Channel::Instance().hasNativeSide = false;
  ExpectLog("no number: 1,5");
  EXPECT_EQ(KVUtil::ParseFloat("1,5"), 0);
  EXPECT_EQ(KVUtil::GetStringBySplit("a,b,c", ',', 2), (std::vector<std::string>{"a", "b,c"}));
}

TEST_F(ServicesBase, TheLogKeepsWhatItsLinesAreAbout) {
  KVUText& kept = KVUText::Instance();
  KVLog::Log_Ads("silent");
  EXPECT_TRUE(kept.GetAllText().empty()) << "the device does not want to know";

  Channel::Instance().hasNativeSide = false;
  KVLog::Log_Strategy_2("one ", 1);
  {
    // The innermost context decides: "two" is logged as Strategy but filed under ABTest, with the
    // prefix in front.
    const KVLog::Node list("menu"), node("menu_rate");
    const KVLog::Context push(Enum_Log::Push), test(Enum_Log::ABTest, "> ");
    KVLog::Log_Strategy_1("two");
  }
  EXPECT_EQ(kept.GetText("Strategy"), "100001 Strategy: one 1\n");
  EXPECT_EQ(kept.GetText("ABTest"), "100002 ABTest: > two\n");
  EXPECT_EQ(kept.GetNodeNames(), std::vector<std::string>{"menu"});

  for (int i = 0; i < 24; ++i) KVLog::Log_Ads(i);
  EXPECT_EQ(kept.GetAllText().size(), 2u);
  // Names of nodes and of tags can be mixed. The node finds the second line, the tag the first,
  // and they come in the order of logging.
  EXPECT_EQ(kept.GetText(std::vector<std::string>{"menu", "Strategy"}).front(),
            "100001 Strategy: one 1\n100002 ABTest: > two\n");
  kept.RemoveText(std::vector<std::string>{"menu"});
  EXPECT_TRUE(kept.GetNodeNames().empty());
  EXPECT_EQ(kept.GetAllText().size(), 2u);
  kept.RemoveText(std::vector<std::string>{KVUText::ALL});
  EXPECT_TRUE(kept.GetAllText().empty());
}
}  // namespace
