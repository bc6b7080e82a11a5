#include "engine/Font.h"

#include <gtest/gtest.h>

#include <set>

#include "engine/DistanceField.h"
#include "engine/Time.h"
#include "tests/support/Content.h"

namespace {
TEST(DistanceField, KnowsHowFarTheEdgeIs) {
  // A square of 8 x 8 whose right column is covered by half.
  std::vector<std::uint8_t> square(64, 255);
  for (int y = 0; y < 8; ++y) square[y * 8 + 7] = 128;
  DistanceField field;
  auto distances = field.Measure({square.data(), 8, 8, 8});
  auto at = [&](int x, int y) { return distances[(y + 8) * 24 + x + 8]; };
  EXPECT_NEAR(at(7, 4), 0, .01f);  // the edge runs through its middle
  EXPECT_NEAR(at(10, 4), 3, .01f);
  EXPECT_NEAR(at(4, 4), -3, .01f);
  EXPECT_NEAR(at(-3, 4), 3, .51f);  // between two whole pixels the edge is known to half a pixel
  EXPECT_NEAR(at(-3, -3), std::sqrt(18.f), .8f);
}

class FontTest : public testing::Test {
 protected:
  void SetUp() override { OpenContent(); }
  void TearDown() override { Fonts::SetForms(ELetterForms::Chinese); }
};

TEST_F(FontTest, ShowsEveryLanguage) {
  int box = Fonts::Find(ETypeface::Bold, U'\u25A1');
  auto shape = [](int number) {
    const Letter& letter = Fonts::Get(number);
    return std::tuple(letter.advance, letter.min.x, letter.min.y, letter.max.x, letter.max.y);
  };
  for (char32_t letter : std::u32string(U"AzÄßçñãœ¿¡€…–’øΔЖ胜勝塔気ひカ방뷁·×→★①。！Ａ"))
    for (ETypeface face : {ETypeface::Bold, ETypeface::Medium})
      EXPECT_NE(shape(Fonts::Find(face, letter)), shape(box)) << static_cast<unsigned>(letter);
  EXPECT_EQ(shape(Fonts::Find(ETypeface::Bold, U'\U0001F600')), shape(box));
  EXPECT_EQ(Fonts::Get(Fonts::Find(ETypeface::Bold, U'\u200B')).advance, 0);
  EXPECT_LT(Fonts::Kern(ETypeface::Bold, U'T', U'o'), -.01f);
  EXPECT_EQ(Fonts::Kern(ETypeface::Bold, U'H', U'H'), 0);
}

TEST_F(FontTest, IdeographsFollowTheLanguage) {
  int chinese = Fonts::Find(ETypeface::Bold, U'直'), version = Fonts::Version();
  Fonts::SetForms(ELetterForms::Japanese);
  EXPECT_NE(Fonts::Version(), version);
  int japanese = Fonts::Find(ETypeface::Bold, U'直');
  Fonts::Area(chinese), Fonts::Area(japanese);
  auto picture = [](int number) {
    int first, count;
    auto page = Fonts::Page(first, count);
    PageArea area = Fonts::Area(number);
    std::vector<std::uint8_t> texels;
    for (int y = static_cast<int>(area.top); y < area.bottom; ++y)
      for (int x = static_cast<int>(area.left); x < area.right; ++x) texels.push_back(page[y * PAGE_SIZE + x]);
    return texels;
  };
  EXPECT_NE(picture(chinese), picture(japanese));
}

// Far more letters than the page holds, a screenful each frame: each has its place, and none sits on another's.
TEST_F(FontTest, ThePageNeverFillsUp) {
  char32_t next = 0x4E00;
  for (int frame = 0; frame < 20; ++frame) {
    GameTime::Step();
    std::set<int> letters;
    std::set<std::pair<float, float>> places;
    for (int i = 0; i < 300; ++i, ++next) {
      int letter = Fonts::Find(ETypeface::Bold, next);
      PageArea area = Fonts::Area(letter);
      ASSERT_GT(area.right, area.left);
      letters.insert(letter);
      places.emplace(area.left, area.top);
    }
    EXPECT_EQ(places.size(), letters.size());
  }
  GameTime::Reset();
}
}  // namespace
