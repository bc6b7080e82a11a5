#include "pack/Drawings.h"

#include <gtest/gtest.h>

#include <fstream>

#include "pack/Atlas.h"
#include "pack/Expression.h"

void PackPictures(Packer& packer);

namespace {
namespace fs = std::filesystem;

TEST(Expression, IsWorkedOut) {
  const Lookup lookup = [](std::string_view name) -> std::optional<Value> {
    if (name == "i") return Value(3);
    if (name == "tone") return Value("blue");
    return {};
  };
  const struct {
    const char *text, *filled, *mistake;
  } CASES[] = {
      {"a{i}b{i * 2 - 1}", "a3b5", ""},
      {"{1 + 2 * 3} {(1 + 2) * 3} {-i / 2}", "7 9 -1.5", ""},
      {"{i % 2 = 1 ? 'odd' : 'even'} {i >= 4 ? 1 : i < 4 ? 2 : 3}", "odd 2", ""},
      {"{tone} {tone = 'blue'} {tone != i}", "blue 1 1", ""},
      {"{min(i, 2)} {max(i, 2)} {round(2.5)} {floor(-.5)} {cos(60)}", "2 3 3 -1 0.5", ""},
      {"{dice(i, 5, 5)}", "5", ""},
      {"ab{j}", nullptr, "3 nothing is called \"j\""},
      {"{i +}", nullptr, "4 a number or a name is missing"},
      {"{i i}", nullptr, "3 unexpected \"i\""},
      {"{tone * 2}", nullptr, "7 \"blue\" is no number"},
      {"{i / 0}", nullptr, "6 division by 0"},
      {"{sin(1, 2)}", nullptr, "1 there is no sin() with 2 values"},
      {"{i", nullptr, "0 \"}\" is missing"},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.text);
    Mistake mistake;
    std::string filled = Fill(c.text, lookup, mistake);
    EXPECT_EQ(mistake.reason.empty() ? "" : fmt::format("{} {}", mistake.offset, mistake.reason), c.mistake);
    if (c.filled) EXPECT_EQ(filled, c.filled);
  }
}

class Recipes : public testing::Test {
 protected:
  void SetUp() override {
    fs::create_directories(folder / "content/pictures");
    std::ofstream(folder / "content/colours.txt") << "test #FF0000 #00FF00\nwhite #FFFFFF\n";
  }
  void TearDown() override { fs::remove_all(folder); }
  void Write(std::string_view pictures) { std::ofstream(folder / "content/pictures/a.xml") << pictures; }
  // Packs what was written and answers the problems without the folder's name.
  std::string Run() {
    Packer packer(folder / "content", folder / "packages", folder / "memory");
    PackPictures(packer);
    std::string problems = packer.Write((folder / "out.pack").string());
    const std::string prefix = (folder / "content/pictures").string() + "/";
    for (std::size_t at; (at = problems.find(prefix)) != problems.npos;) problems.erase(at, prefix.size());
    return problems;
  }

  fs::path folder = fs::path(testing::TempDir()) / "hearthwall_drawings_test";
};

TEST_F(Recipes, RecipesBecomePlainSvg) {
  Write(R"svg(<pictures folder="a">
    <defs><filter id="soft"><feGaussianBlur stdDeviation="2"/></filter><filter id="unused"/></defs>
    <recipe name="dot" r="4" c="#FFFFFF"><circle r="{r}" fill="{c}"/></recipe>
    <each n="1 2" c="#111111 #222222">
      <picture name="{n}" width="9" height="9"><dot r="{n}" c="{c}" x="3"/><repeat n="{n - 1}"><g id="{i}" filter="url(#soft)"/></repeat></picture>
    </each>
  </pictures>)svg");
  Packer packer(folder / "content", folder / "packages", folder / "memory");
  std::vector<Drawing> drawings = ReadDrawings(packer);
  ASSERT_EQ(packer.Write((folder / "out.pack").string()), "");
  ASSERT_EQ(drawings.size(), 2u);
  EXPECT_EQ(drawings[0].name, "a/1");
  EXPECT_EQ(drawings[0].svg,
            R"svg(<g transform="translate(3 0)" opacity="1"><circle r="1" fill="#111111"></circle></g>)svg");
  EXPECT_EQ(
      drawings[1].svg,
      R"svg(<filter id="soft"><feGaussianBlur stdDeviation="2"></feGaussianBlur></filter>)svg"
      R"svg(<g transform="translate(3 0)" opacity="1"><circle r="2" fill="#222222"></circle></g><g id="0" filter="url(#soft)"></g>)svg");
}

TEST_F(Recipes, MistakesAreNamedWithTheirPlaces) {
  const struct {
    const char *picture, *problem;
  } CASES[] = {
      {R"svg(<circl r="4"/>)svg", "a.xml:3:2: there is no recipe \"circl\"\n"},
      {R"svg(<dot size="4"/>)svg", "a.xml:3:13: dot has no \"size\"\n"},
      {R"svg(<circle r="4" fill="{test.7}"/>)svg", "a.xml:3:23: nothing is called \"test.7\"\n"},
      {R"svg(<circle r="4" fill="url(#none)"/>)svg", "a.xml:3:22: nothing in <defs> has the id \"none\"\n"},
      {R"svg(<loop/>)svg", "a.xml:4:74: recipes call each other in a circle\n"},
      {R"svg(<each a="1 2" b="1"><dot/></each>)svg", "a.xml:3:2: the lists have different lengths\n"},
      {R"svg(<circle r="60"/>)svg", "a.xml:2:2: a/it: it is cut off: raise its reach\n"},
      {R"svg(<circle r="4"/></picture><recipe name="dot"><g/></recipe><picture name="other"><path d="M0 0h4v4z"/>)svg",
       "a.xml:4:2: there are two \"dot\"\n"},
      {R"svg(<g/>)svg", "a.xml:2:2: a/it: there is nothing to see\n"},
      {R"svg(<circle r="4"/></picture><first pictures="a/it a/that"/><picture name="other"><path d="M0 0h4v4z"/>)svg",
       "a.xml:3:27: there is no picture \"a/that\"\n"},
      {R"svg(<emoji name="unicorn-with-hat"/>)svg", "a.xml:2:2: a/it: there is no emoji \"unicorn-with-hat\"\n"},
      {R"svg(<circle r="4">)svg", "a.xml:3:18: Start-end tags mismatch\n"},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.picture);
    Write(
        fmt::format("<pictures folder=\"a\">\n <picture name=\"it\" reach=\"50\">\n {}</picture>\n"
                    " <recipe name=\"dot\" r=\"3\"><circle r=\"{{r}}\"/></recipe> <recipe "
                    "name=\"loop\"><loop/></recipe>\n</pictures>",
                    c.picture));
    EXPECT_EQ(Run(), c.problem);
    EXPECT_FALSE(fs::exists(folder / "out.pack"));
  }
}

TEST_F(Recipes, LieWhereTheIndexSays) {
  Write(R"svg(<pictures folder="a" scale="2" density="1.5">
    <picture name="round" reach="20" pivot="foot"><rect x="-4" y="-6" width="8" height="10" fill="#FF8000" opacity=".5"/></picture>
    <picture name="sliced" width="20" height="10" slice="4 3 2 1"><rect x="5" y="4" width="2" height="2"/></picture>
    <alias name="b/other" of="a/round"/>
    <first pictures="a/sliced"/>
  </pictures>)svg");
  ASSERT_EQ(Run(), "");
  Pack pack;
  ASSERT_EQ(pack.Open((folder / "out.pack").string()), "");
  ASSERT_TRUE(LoadPictures(pack));

  const PictureInfo* round = FindPicture("a/round");
  ASSERT_TRUE(round);
  // 16 x 20 canvas units are 24 x 30 texels, and there is a clear one on each side
  EXPECT_EQ(round->right - round->left, 26);
  EXPECT_EQ(round->bottom - round->top, 32);
  EXPECT_NEAR(round->size.x, 26 / 1.5, .01);
  EXPECT_EQ(round->drawnMax, round->size);
  EXPECT_EQ(round->pivot, glm::vec2(.5f, 0));
  ASSERT_TRUE(FindPicture("b/other"));
  EXPECT_EQ(FindPicture("b/other")->left, round->left);

  const PictureInfo* sliced = FindPicture("a/sliced");
  ASSERT_TRUE(sliced);
  EXPECT_EQ(sliced->size, glm::vec2(40, 20));
  EXPECT_EQ(sliced->drawnMax - sliced->drawnMin, sliced->size);
  EXPECT_EQ(sliced->insets, (Insets{8, 6, 4, 2}));
  EXPECT_LT(sliced->left, round->left) << "it comes before taller ones";

  Pixels page(PICTURE_PAGE.x, PICTURE_PAGE.y);
  ASSERT_TRUE(pack.ReadInto("page/0", std::as_writable_bytes(std::span(page.texels))));
  std::uint32_t middle = page.Row(static_cast<int>(round->top) + 16)[static_cast<int>(round->left) + 13];
  EXPECT_NEAR(middle & 255, 128, 1);  // red first, and premultiplied
  EXPECT_NEAR(middle >> 8 & 255, 64, 1);
  EXPECT_EQ(middle >> 16 & 255, 0u);
  EXPECT_NEAR(middle >> 24, 128, 1);
}

TEST(Atlas, PicturesKeepApartAndCarryTheirEdgeOutwards) {
  std::vector<Pixels> pictures;
  for (std::uint32_t i = 1; i <= 40; ++i) {
    Pixels& p = pictures.emplace_back(static_cast<int>(5 + i * 7 % 23), static_cast<int>(4 + i * 5 % 31));
    std::fill(p.texels.begin(), p.texels.end(), i);
    p.texels.front() = 1000 + i;
  }
  std::vector<ToPlace> all;
  for (const Pixels& p : pictures) all.push_back({&p});
  Atlas atlas = PlaceOnPages(all, {128, 128});
  EXPECT_GT(atlas.pages.size(), 1u);
  for (std::uint32_t i = 1; i <= 40; ++i) {
    const Pixels& p = pictures[i - 1];
    auto [page, left, top] = atlas.spots[i - 1];
    for (int y = -ATLAS_BORDER; y < p.height + ATLAS_BORDER; ++y)
      for (int x = -ATLAS_BORDER; x < p.width + ATLAS_BORDER; ++x)
        ASSERT_EQ(atlas.pages[static_cast<std::size_t>(page)].Row(top + y)[left + x], x <= 0 && y <= 0 ? 1000 + i : i);
  }
}

TEST(Atlas, TrimLeavesOneClearTexelWhereThereIsRoom) {
  Rendered r{.canvasWidth = 10, .canvasHeight = 8, .pixels = Pixels(10, 8)};
  r.pixels.Row(3)[0] = r.pixels.Row(5)[4] = 7;
  Trim(r);
  EXPECT_EQ(r.left, 0);
  EXPECT_EQ(r.top, 2);
  EXPECT_EQ(r.pixels.width, 6);
  EXPECT_EQ(r.pixels.height, 5);
  EXPECT_EQ(r.pixels.Row(1)[0], 7u);
  EXPECT_EQ(r.pixels.Row(3)[4], 7u);

  Rendered empty{.canvasWidth = 3, .canvasHeight = 3, .pixels = Pixels(3, 3)};
  Trim(empty);
  EXPECT_TRUE(empty.pixels.texels.empty());
}
}  // namespace
