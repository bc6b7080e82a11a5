#include "engine/TextLayout.h"

#include <gtest/gtest.h>

#include "tests/support/Content.h"
#include "tests/support/ExpectLog.h"

namespace {
class TextLayoutTest : public testing::Test {
 protected:
  static constexpr float SIZE = 20;
  void SetUp() override { OpenContent(); }

  static float WidthOf(std::u32string_view text) {
    float width = 0;
    for (char32_t c : text) width += Fonts::Get(Fonts::Find(ETypeface::Bold, c)).advance * SIZE;
    return width;
  }
  void Draw() {
    list.Begin({720, 1280});
    DrawContext context{list, {}, 0, {}};
    layout.Draw(context, {0, 0}, {.colour = {1, 2, 3}});
    list.Sort();
  }
  // How many letters each line shows, from the top.
  std::string Lines() {
    Draw();
    std::vector<int> counts(static_cast<std::size_t>(layout.Lines()));
    float line = layout.Size().y / static_cast<float>(layout.Lines());
    for (const Quad& quad : list.Quads())
      ++counts.at(static_cast<std::size_t>(-(quad.at[0].y + quad.at[2].y) / 2 / line));
    std::string text;
    for (int count : counts) text += fmt::format("{} ", count);
    return text;
  }

  TextStyle label{.size = SIZE}, sentences{.size = SIZE, .sentences = true};
  TextLayout layout;
  DrawList list;
};

TEST_F(TextLayoutTest, BreaksLinesWhereEachLanguageAllows) {
  const float x = WidthOf(U"x"), ideograph = SIZE;
  const struct {
    const char *what, *text;
    float width;
    const char* lines;
  } CASES[] = {
      {"between words", "xx xx xx", 6 * x, "4 2 "},
      {"gaps at the end take no room", "xx    xx", 2.5f * x, "2 2 "},
      {"where the text says so", "xx\nxx xx\n\nx", 100 * x, "2 4 0 1 "},
      {"after a hyphen", "xxx-xxx", 5.5f * x, "4 3 "},
      {"not inside a range of numbers", "xx 1-3", 4 * x, "2 3 "},
      {"a French exclamation stays with its word", "xx xxx !", 5.5f * x, "2 4 "},
      {"a word without end shrinks and is cut", "HHHHHHH", 3.5f * WidthOf(U"H"), "4 3 "},
      {"between ideographs", "塔塔塔塔塔", 3.5f * ideograph, "3 2 "},
      {"no line begins with a comma", "塔塔塔，塔塔", 3.5f * ideograph, "2 3 1 "},
      {"no line ends with an opening bracket", "塔塔「塔」塔", 3.5f * ideograph, "2 3 1 "},
      {"Japanese keeps its phrases", "みんなの攻撃がはやくなる", 8.5f * ideograph, "4 8 "},
      {"unless one is too long", "みんなの攻撃がはやくなる", 6.5f * ideograph, "6 6 "},
      {"Korean keeps its words", "방어 방어 방어", 5 * ideograph, "4 2 "},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    layout.Set({.text = c.text, .style = &sentences, .room = {c.width, 0}, .align = {0, 1}});
    EXPECT_EQ(Lines(), c.lines);
  }
}

TEST_F(TextLayoutTest, CentredLinesShareTheirTextEvenly) {
  const float x = WidthOf(U"x");
  layout.Set({.text = "xx xx xx xx", .style = &sentences, .room = {7.5f * x, 0}, .align = {.5f, 1}});
  EXPECT_EQ(Lines(), "4 4 ");
  layout.Set({.text = "xx xx xx xx", .style = &sentences, .room = {7.5f * x, 0}, .align = {0, 1}});
  EXPECT_EQ(Lines(), "6 2 ");
}

TEST_F(TextLayoutTest, LabelsShrinkALittleBeforeTheyWrap) {
  float width = WidthOf(U"xxxx xxxx");
  auto set = [&](const TextStyle& style, float part) {
    layout.Set({.text = "xxxx xxxx", .style = &style, .room = {width * part, 100}});
  };
  set(label, 1.01f);
  EXPECT_EQ(layout.Scale(), 1);
  set(label, .9f);
  EXPECT_NEAR(layout.Scale(), .9f, .01f);
  EXPECT_EQ(layout.Lines(), 1);
  set(label, .7f);
  EXPECT_NEAR(layout.Scale(), .8f, .01f);
  EXPECT_EQ(layout.Lines(), 2);
  set(sentences, .9f);
  EXPECT_EQ(layout.Scale(), 1);
  EXPECT_EQ(layout.Lines(), 2);
}

TEST_F(TextLayoutTest, StandsWhereItIsTold) {
  auto bounds = [&](glm::vec2 align) {
    layout.Set({.text = "HH", .style = &label, .room = {200, 100}, .align = align});
    Draw();
    float border = SIZE * Fonts::SPREAD / 48;
    return Rect{list.Quads()[0].at[0] + border, list.Quads()[1].at[2] - border};
  };
  Rect middle = bounds({.5f, .5f});
  EXPECT_NEAR(middle.Centre().x, 100, 1);
  EXPECT_NEAR(middle.Centre().y, 50, 1);  // capitals, not the room below them
  EXPECT_LT(bounds({0, 0}).min.x, 3);
  EXPECT_GT(bounds({1, 0}).max.x, 197);
  EXPECT_NEAR(bounds({0, 1}).Centre().y - bounds({0, 0}).Centre().y, 100 - layout.Size().y, .1f);
}

TEST_F(TextLayoutTest, MarkupIsNeverFatal) {
  // The red of each letter's colour; 1 is that of the text.
  const struct {
    const char *text, *reds;
  } CASES[] = {
      {"x<color=#FF0000>x</color>x", "1 255 1 "},
      {"x<#FF0000>xx", "1 255 255 "},
      {"<#FF0000>x<#800000>x</color>x</color>x", "255 128 255 1 "},
      {"<color=#nonsense>x</color></color></size></link>", "1 "},
      {"<b>x</b><unknown=\"5\">x", "1 1 "},
      {"x<x", "1 1 1 "},
      {"x<size=", "1 1 1 1 1 1 1 "},
      {"<size=-5>x<size=999999em>x<space=>x<sprite name=\"none\">", "1 1 1 "},
      {"<link=\"", "1 1 1 1 1 1 1 "},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.text);
    layout.Set({.text = c.text, .style = &label});
    Draw();
    std::string reds;
    for (const Quad& quad : list.Quads()) reds += fmt::format("{} ", quad.colours[0].r);
    EXPECT_EQ(reds, c.reds);
  }
  layout.Set({.text = "<b>", .style = &label, .markup = false});
  Draw();
  EXPECT_EQ(list.Quads().size(), 3u);
}

TEST_F(TextLayoutTest, TagsChangeSizeAndPlace) {
  auto measure = [&](const char* text) {
    layout.Set({.text = text, .style = &label});
    return layout.Size().x;
  };
  float x = WidthOf(U"x");
  EXPECT_NEAR(measure("<size=50%>xx</size>x"), 2 * x, .01f);
  EXPECT_NEAR(measure("x<space=0.5em>x"), 2 * x + SIZE / 2, .01f);
  layout.Set({.text = "x<voffset=0.5em>x</voffset>x", .style = &label});
  Draw();
  EXPECT_NEAR(list.Quads()[1].at[0].y - list.Quads()[0].at[0].y, SIZE / 2, .01f);
  EXPECT_EQ(list.Quads()[2].at[0].y, list.Quads()[0].at[0].y);
}

TEST_F(TextLayoutTest, KnowsTheLinkUnderAPoint) {
  float x = WidthOf(U"x");
  layout.Set(
      {.text = "xx<link=terms>xx</link>xx<link=\"privacy\">x", .style = &label, .room = {200, 40}, .align = {0, .5f}});
  EXPECT_EQ(layout.LinkAt({1 * x, 20}), "");
  EXPECT_EQ(layout.LinkAt({3 * x, 20}), "terms");
  EXPECT_EQ(layout.LinkAt({6.5f * x, 20}), "privacy");
  EXPECT_EQ(layout.LinkAt({3 * x, 39}), "");
}

// Outlines come first, the letters over all of them.
TEST_F(TextLayoutTest, NoOutlineCoversALetter) {
  TextStyle style{.size = SIZE, .outline = {9, 9, 9}};
  layout.Set({.text = "xx", .style = &style});
  Draw();
  ASSERT_EQ(list.Quads().size(), 6u);
  for (std::size_t i = 0; i < 6; ++i) EXPECT_EQ(list.Quads()[i].colours[0].r, i < 4 ? 9 : 1);
  EXPECT_LT(list.Quads()[0].at[0].y, list.Quads()[2].at[0].y);  // the lip
}

TEST_F(TextLayoutTest, StylesComeFromAFile) {
  std::size_t place = 0;
  EXPECT_EQ(ReadTextStyles("<Styles><shout size=\"99\" outline=\"#102030\" font=\"Medium\"/></Styles>", place), "");
  EXPECT_EQ(FindTextStyle("shout").size, 99);
  EXPECT_EQ(FindTextStyle("shout").font, ETypeface::Medium);
  EXPECT_NE(ReadTextStyles("<Styles><shout size=\"big\"/></Styles>", place), "");
  EXPECT_NE(ReadTextStyles("<Styles><shout sise=\"9\"/></Styles>", place), "");
  ExpectLog("no text style \"whisper\"");
  FindTextStyle("whisper");
  FindTextStyle("whisper");
}
}  // namespace
