#include "framework/Util.h"

#include <gtest/gtest.h>

#include "battle/core/DamageData.h"
#include "config/Texts.h"
#include "engine/Random.h"
#include "framework/Chance.h"
#include "framework/Geometry.h"
#include "framework/SettingModule.h"
#include "tests/support/Content.h"
#include "tests/support/ExpectLog.h"
#include "tests/support/Game.h"
#include "ui/battle/BattleFloatView.h"

namespace {
TEST(Util, FillsPlaceholders) {
  EXPECT_EQ(Util::Format("{1} of {0}{{}}", 3, "towers"), "towers of 3{}");
  const struct {
    const char* text;
    double number;
    const char* expected;
  } CASES[] = {
      {"{0}", 0.5, "0.5"},
      {"{0:00}", 5, "05"},
      {"{0:00}", 123, "123"},
      {"{0:D2}", -5, "-05"},
      {"{0:0.##}", 12.3456, "12.35"},
      {"{0:0.##}", 12, "12"},
      {"{0:0.#}", 0.04, "0"},
      {"{0:0.##}", 1.005, "1.01"},
      {"{0:0.##%}", 0.125, "12.5%"},
      {"{0:p0}", 0.255, "26%"},
      {"{0:F1}", 2, "2.0"},
      {"{0:0.##}", -0.001, "0"},
      {"[{0,4}]", 7, "[   7]"},
      {"[{0,-4:00}]", 7, "[07  ]"},
      {"{0}", 1e20, "1E+20"},
  };
  for (const auto& c : CASES) EXPECT_EQ(Util::Format(c.text, c.number), c.expected) << c.text;
  EXPECT_EQ(Util::Format("{0}", 0.1f), "0.1");
  for (const char* broken : {"{1}", "{", "}", "{0", "{x}", "{0:0.0.0}", "{0:D99}", "{0,99999}", "{-1}", "{0:money}"})
    EXPECT_EQ(Util::Format(broken, 1), broken);
}

TEST(Util, ShortNumbersOfCounters) {
  const struct {
    double value;
    bool isInt;
    const char* expected;
  } CASES[] = {
      {0, true, "0"},           {57.3, true, "58"},           {57.3, false, "57.3"},      {9998.5, true, "9999"},
      {9999, true, "9999"},     {10000, true, "10K"},         {10000.5, true, "10K"},     {12500, true, "12.5K"},
      {999999, true, "1000K"},  {1234567, true, "1234K"},     {12345678, true, "12.35M"}, {-12500, true, "-12.5K"},
      {123456, true, "123.5K"}, {1e300 * 1e300, true, "inf"},
  };
  for (const auto& c : CASES) EXPECT_EQ(Extend::ToShort(c.value, c.isInt), c.expected) << c.value;
}

TEST(Util, AttributesLoseDecimalsThatAreZero) {
  const struct {
    double value;
    bool isPercent, isInteger;
    const char* expected;
  } CASES[] = {{3, false, false, "3"},        {3.4, false, false, "3.4"}, {3.04, false, false, "3"},
               {2.5, false, true, "2"},       {3.5, false, true, "4"},    {-2.5, false, true, "-2"},
               {0.125, true, false, "12.5%"}, {0.5, true, false, "50%"},  {-0.04, false, false, "0"}};
  for (const auto& c : CASES) EXPECT_EQ(Util::ToStringDecimal(c.value, c.isPercent, 1, c.isInteger), c.expected);
}

TEST(Util, DamageIsWrittenInPictures) {
  Game game;
  OpenTables();
  const auto pictures = [](std::string_view colour, std::string_view signs) {
    std::string text;
    for (char c : signs) text += fmt::format("<sprite name=\"sz_{}_{}\">", colour, c);
    return text;
  };
  EXPECT_EQ(TransformDamage("1.2K", EDamageType::Cri), pictures("hong", "1") + "." + pictures("hong", "2k"));
  EXPECT_EQ(TransformDamage("<size=80%>+3M</size>", EDamageType::Cure),
            "<size=80%>" + pictures("lv", "+3") + "m</size>");
  EXPECT_EQ(TransformDamage("7", EDamageType::Miss), "Miss");
}

class Localize : public testing::Test {
 protected:
  Localize() { LanguageConfig::SetList({{.key = "wave", .tc = "第{0}波", .en = "Wave {0}", .de = "Welle {0}\\n{1}"}}); }
  ~Localize() override { LanguageConfig::SetList({}); }
  Game game;
};

TEST_F(Localize, TheFirstTextChoosesTheDevicesLanguage) {
  setenv("LANG", "zh_TW.UTF-8", 1);
  int changes = 0;
  Life life;
  GlobalEvent::AddEvent<EGameEvent::LanguageChange>(life, [&] { ++changes; });
  EXPECT_EQ(Util::GetLocalize("missing\\nkey"), "missing\nkey");
  EXPECT_EQ(SettingModule::Instance().Language(), ELanguageType::None);
  EXPECT_EQ(Util::GetLocalize("wave", 3), "第3波");
  EXPECT_EQ(Util::GetLocalize("wave"), "第{0}波");
  EXPECT_EQ(SettingModule::Instance().Language(), ELanguageType::ZhChinese);
  EXPECT_EQ(changes, 1);
}

TEST_F(Localize, KnowsTheDevicesLanguage) {
  const struct {
    const char* locale;
    ELanguageType expected;
  } CASES[] = {{"ko_KR", ELanguageType::Korean},       {"kok_IN", ELanguageType::English},
               {"pt_BR", ELanguageType::Portuguese},   {"fr", ELanguageType::French},
               {"zh_HK", ELanguageType::ZhChinese},    {"zh_SG", ELanguageType::Chinese},
               {"nl_NL.UTF-8", ELanguageType::English}};
  for (const auto& [locale, expected] : CASES) {
    setenv("LANG", locale, 1);
    EXPECT_EQ(Util::GetSystemLanguage(), expected) << locale;
  }
}

TEST_F(Localize, UsesTheLanguageOfThePlayer) {
  SettingModule::Instance().SetLanguage(ELanguageType::German);
  EXPECT_EQ(Util::GetLocalize("wave", 3, "x"), "Welle 3\nx");
  EXPECT_EQ(Util::GetLocalize("wave", 3), "Welle {0}\n{1}") << "a placeholder without an argument";
  EXPECT_EQ(Util::ReplaceTargetText("wave", "7", "{0}"), "Welle 7\n{1}");
  EXPECT_EQ(Util::ReplaceTargetText("wave", "7", "nothing"), "");
  SettingModule::Instance().SetLanguage(ELanguageType::French);
  EXPECT_EQ(Util::GetLocalize("wave", 3), "wave") << "no text in this language";
}

TEST(Chance, DrawsByWeight) {
  Random::Seed(1);
  EXPECT_EQ(Util::RandByWeight(std::vector<int>{}), 0);
  EXPECT_EQ(Util::RandByWeight(std::vector{0, 0}), 0);
  int drawn[3] = {};
  for (int i = 0; i < 4000; ++i) ++drawn[Util::RandByWeight(std::vector{1, 0, 3})];
  EXPECT_NEAR(drawn[0], 1000, 100);
  EXPECT_EQ(drawn[1], 0);

  OrderedMap<int, int> goods;
  EXPECT_EQ(Util::RandByWeight(goods), 0);
  goods[7] = 0;
  EXPECT_EQ(Util::RandByWeight(goods), 0) << "nothing can be drawn";
  goods[9] = 1;
  EXPECT_EQ(Util::RandByWeight(goods), 9);
}

TEST(Chance, ShufflesFairly) {
  Random::Seed(1);
  std::map<std::vector<int>, int> orders;
  for (int i = 0; i < 6000; ++i) ++orders[Util::RandList(std::vector{1, 2, 3})];
  EXPECT_EQ(orders.size(), 6u);
  for (const auto& [order, count] : orders) EXPECT_NEAR(count, 1000, 120);
}

TEST(Geometry, CurvesAndRays) {
  const glm::vec2 a{0, 0}, b{1, 2}, c{2, 0};
  EXPECT_EQ(Util::BezierPoint(0.5f, a, b, c), glm::vec2(1, 1));
  EXPECT_EQ(Util::BezierLength(a, b, c, 1), 0);
  EXPECT_FLOAT_EQ(Util::BezierLength(a, b, c, 2), 2 * std::sqrt(2.f));

  const Rect box{{0, 0}, {4, 2}};
  const struct {
    const char* what;
    glm::vec2 origin, direction;
    std::optional<glm::vec2> hit;
  } CASES[] = {
      {"from outside", {-2, 1}, {2, 0}, glm::vec2{0, 1}},
      {"from inside", {1, 1}, {1, 0}, glm::vec2{4, 1}},
      {"pointing away", {-2, 1}, {-1, 0}, {}},
      {"passing by", {-2, 3}, {1, 0}, {}},
      {"no direction", {1, 1}, {0, 0}, {}},
      {"along the edge", {-1, 0}, {1, 0}, glm::vec2{0, 0}},
  };
  for (const auto& t : CASES)
    EXPECT_EQ(Util::GetIntersectionWithRectOptimized(t.origin, t.direction, box), t.hit) << t.what;

  EXPECT_EQ(Util::ManualNormalize2({0.3f, -0.05f}, 0.1f), glm::vec2(1, 0));
  EXPECT_EQ(Util::ManualNormalize({-0.7f, 3}, 0.5f), glm::vec2(-1, 3));
  EXPECT_EQ(Util::ManualNormalize({0.4f, 0.5f}, 0.5f), glm::vec2(0, 1));
}
}  // namespace
