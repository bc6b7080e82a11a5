#include "engine/Image.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/Engine.h"
#include "engine/Line.h"
#include "engine/Pack.h"
#include "engine/Pictures.h"
#include "engine/Template.h"
#include "tests/support/ExpectLog.h"

namespace {
// Pictures whose texels are known, shown by templates through a camera that changes no unit.
class ImageTest : public testing::Test {
 protected:
  void SetUp() override {
    const std::vector<PictureInfo> pictures{
        {.name = "button",
         .right = 100,
         .bottom = 100,
         .drawnMax = {100, 100},
         .size = {100, 100},
         .insets = {30, 30, 30, 40}},
        {.name = "tree",
         .page = 1,
         .left = 10,
         .top = 10,
         .right = 50,
         .bottom = 90,
         .drawnMin = {10, 0},
         .drawnMax = {50, 80},
         .size = {100, 80},
         .pivot = {.5f, 0}},
        {.name = "tile", .left = 100, .right = 140, .bottom = 40, .drawnMax = {40, 40}, .size = {40, 40}},
    };
    std::string path = testing::TempDir() + "hearthwall_image_test";
    ASSERT_EQ(WritePack(path, {{"picture/index", WritePictures(pictures, 2)}}), "");
    Pack pack;
    ASSERT_EQ(pack.Open(path), "");
    ASSERT_TRUE(LoadPictures(pack));
    std::filesystem::remove(path);
  }
  void TearDown() override {
    Engine::Clear();
    ForgetTemplates();
  }
  // Shows one element in the middle of the screen.
  Object* Show(const std::string& element) {
    Engine::Clear();
    AddTemplate("Scene", "<Node><Camera name=\"camera\" halfHeight=\"0\"/>" + element + "</Node>");
    Object* scene = Instantiate("Scene");
    Look();
    return scene->Children().back();
  }
  void Look() {
    const DrawList& list = Engine::BuildDrawList();
    quads.clear();
    const glm::vec2 middle = list.Screen() * .5f;
    for (const auto& [at, texels, colours, page, grey, flash, edge, clip] : list.Quads()) {
      quads.push_back({{at[0] - middle, at[2] - middle},
                       {texels[0].u / 16.f, texels[0].v / 16.f},
                       {texels[2].u / 16.f, texels[2].v / 16.f},
                       clip});
      area += Triangle(at[0], at[1], at[2]) + Triangle(at[0], at[2], at[3]);
    }
  }
  static float Triangle(glm::vec2 a, glm::vec2 b, glm::vec2 c) {
    return std::abs((b.x - a.x) * (c.y - a.y) - (c.x - a.x) * (b.y - a.y)) / 2;
  }
  float AreaOf(const std::string& element) {
    area = 0;
    Show(element);
    return area;
  }

  struct Shown {
    Rect place;                       // from the middle of the screen
    glm::vec2 lowerLeft, upperRight;  // texels
    ClipBox clip;
  };
  std::vector<Shown> quads;
  float area = 0;
};

TEST_F(ImageTest, StretchedCornersKeepTheirSize) {
  Show("<Image name=\"a\" sprite=\"button\" size=\"300 200\"/>");
  ASSERT_EQ(quads.size(), 9u);
  EXPECT_EQ(quads[0].place, (Rect{{-150, -100}, {-120, -60}}));
  EXPECT_EQ(quads[4].place, (Rect{{-120, -60}, {120, 70}}));
  EXPECT_EQ(quads[8].place, (Rect{{120, 70}, {150, 100}}));
  EXPECT_EQ(quads[8].lowerLeft, glm::vec2(70, 30));
  EXPECT_EQ(quads[8].upperRight, glm::vec2(100, 0));

  Show("<Image name=\"a\" sprite=\"button\" size=\"30 200\"/>");  // half as wide as its corners
  EXPECT_EQ(quads[0].place, (Rect{{-15, -100}, {0, -80}}));
}

TEST_F(ImageTest, TakesThePicturesSizeUnlessItHasOne) {
  Object* image = Show("<Image name=\"a\" sprite=\"tree\"/>");
  EXPECT_EQ(image->size, glm::vec2(100, 80));
  ASSERT_EQ(quads.size(), 1u);
  EXPECT_EQ(quads[0].place, (Rect{{-40, -40}, {0, 40}}));  // where something is drawn
  image->Get<Image>()->SetSprite("tile", true);
  EXPECT_EQ(image->size, glm::vec2(40, 40));
  image->Get<Image>()->SetSprite("");
  Look();
  EXPECT_TRUE(quads.empty());
  ExpectLog("there is no picture \"shop/gem\"");
  image->Get<Image>()->SetSprite(Named<"Picture", "shop/">("gem"));  // as rows of tables name it
}

TEST_F(ImageTest, AnObjectDrawsAllItsPicturesInTurn) {
  Object* object = Show("<Image name=\"a\" sprite=\"tree\"/>");
  object->Add<Sprite>()->SetSprite("tile");
  Look();
  ASSERT_EQ(quads.size(), 2u);
  EXPECT_EQ(quads[1].lowerLeft, glm::vec2(100, 40));
  object->PutFirst(object->Get<Sprite>());
  Look();
  EXPECT_EQ(quads[0].lowerLeft, glm::vec2(100, 40));
  object->Remove(object->Get<Sprite>());
  Engine::Frame();
  object = object->Clone();
  Look();
  ASSERT_EQ(quads.size(), 2u);  // of two objects
  EXPECT_EQ(quads[0].lowerLeft, quads[1].lowerLeft);
}

TEST_F(ImageTest, SpritesStandOnTheirPivotInUnitsOfTheBoard) {
  Object* sprite = Show("<Sprite name=\"a\" sprite=\"tree\" scale=\"100\"/>");
  ASSERT_EQ(quads.size(), 1u);
  EXPECT_NEAR(quads[0].place.min.x, -40, .01f);
  EXPECT_NEAR(quads[0].place.max.y, 80, .01f);
  sprite->size = {2, 4};
  EXPECT_EQ(sprite->Get<Sprite>()->Bounds(), (Rect{{-1, -2}, {1, 2}}));
}

TEST_F(ImageTest, FillsAShareOfItself) {
  const float whole = 100 * 100;
  for (float part : {.1f, .25f, .5f, .8f, 1.f})
    for (const char* by : {"Right", "Left", "Up", "Down"}) {
      SCOPED_TRACE(fmt::format("{} {}", part, by));
      EXPECT_NEAR(AreaOf(fmt::format("<Image name=\"a\" sprite=\"tile\" size=\"100 100\" fill=\"{}\" fillBy=\"{}\"/>",
                                     part, by)),
                  whole * part, 1);
    }
  for (float part : {.125f, .25f, .5f, .625f, .875f})
    for (const char* by : {"Clockwise", "Counterclockwise"})
      EXPECT_NEAR(AreaOf(fmt::format("<Image name=\"a\" sprite=\"tile\" size=\"100 100\" fill=\"{}\" fillBy=\"{}\"/>",
                                     part, by)),
                  whole * part, 1);
  Show("<Image name=\"a\" sprite=\"tile\" size=\"100 100\" fill=\"0.25\" fillBy=\"Left\"/>");
  EXPECT_EQ(quads[0].place, (Rect{{25, -50}, {50, 50}}));
  EXPECT_EQ(quads[0].lowerLeft, glm::vec2(130, 40));
  // A bar is never shorter than its round ends.
  EXPECT_NEAR(AreaOf("<Image name=\"a\" sprite=\"button\" size=\"300 100\" fill=\"0.01\"/>"), 60 * 100, 1);
  EXPECT_EQ(AreaOf("<Image name=\"a\" sprite=\"button\" size=\"300 100\" fill=\"0\"/>"), 0);
}

TEST_F(ImageTest, RepeatsTiles) {
  EXPECT_NEAR(AreaOf("<Image name=\"a\" sprite=\"tile\" size=\"100 60\" tiled=\"true\"/>"), 100 * 60, 1);
  EXPECT_EQ(quads.size(), 6u);
}

TEST_F(ImageTest, MasksHideWhatLiesOutside) {
  Show(
      "<Mask name=\"list\" size=\"200 100\"><Mask name=\"inner\" size=\"100 100\" pos=\"100 0\">"
      "<Image name=\"in\" sprite=\"tile\"/><Image name=\"out\" sprite=\"tile\" pos=\"90 0\"/></Mask></Mask>");
  ASSERT_EQ(quads.size(), 1u);
  EXPECT_EQ(quads[0].clip, ClipBox::Of({410, 590}, {460, 690}));
}

TEST_F(ImageTest, BandsKeepTheirWidthRoundCorners) {
  Object* line = Show("<Line name=\"a\" sprite=\"tile\" width=\"10\"/>");
  auto measure = [&](std::vector<glm::vec2> points) {
    line->Get<Line>()->SetPoints(points);
    area = 0;
    Look();
    return area;
  };
  EXPECT_NEAR(measure({{0, 0}, {100, 0}}), 1000, 1);
  EXPECT_NEAR(measure({{0, 0}, {100, 0}, {100, 100}}), 2000, 1);
  EXPECT_EQ(measure({{5, 5}}), 0);
  EXPECT_EQ(measure({{5, 5}, {5, 5}}), 0);
  line->Get<Line>()->tiled = true;
  EXPECT_NEAR(measure({{0, 0}, {100, 0}, {100, 100}}), 2000, 1);
  EXPECT_EQ(quads.size(), 20u);
}

TEST_F(ImageTest, TrailsFadeAndStartAnew) {
  Object* mover = Show("<Trail name=\"a\" sprite=\"tile\" width=\"10\" seconds=\"0.2\"/>");
  auto move = [&](int frames, float step) {
    for (int i = 0; i < frames; ++i) {
      mover->position.x += step;
      Engine::Frame();
    }
    area = 0;
    Look();
    return area;
  };
  mover->position.x = -300;
  EXPECT_NEAR(move(30, 10), 130 * 10 / 2, 60);  // the way of 0.2 s, thinner towards its end
  mover->SetActive(false);
  mover->SetActive(true);
  EXPECT_EQ(move(1, 10), 0);
  EXPECT_GT(move(5, 10), 0);
  EXPECT_EQ(move(20, 0), 0);
}
}  // namespace
