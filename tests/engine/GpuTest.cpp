#include "engine/Gpu.h"

#include <gtest/gtest.h>
#define STB_IMAGE_IMPLEMENTATION
#define STBI_ONLY_PNG
#include <stb/stb_image.h>

#include "engine/Draw.h"
#include "engine/Font.h"
#include "engine/Screen.h"
#include "tests/support/Content.h"

namespace {
// One picture with all that a vertex can ask for, looked at pixel by pixel.
class GpuTest : public testing::Test {
 protected:
  void SetUp() override {
    OpenContent();
    if (std::string problem = gpu.Open({.pixels = {360, 640}, .offscreen = true}); !problem.empty())
      GTEST_SKIP() << problem;
    list.Begin(Screen::Size());
  }
  void TearDown() override { Screen::SetWindow(Screen::SMALLEST); }
  void Box(glm::vec2 min, glm::vec2 max, const Tint& tint) { context.Box(min, max, PLAIN, tint); }
  void Look() {
    list.Sort();
    std::string path = testing::TempDir() + "/hearthwall_gpu_test.png";
    ASSERT_EQ(gpu.SavePicture(list, path), "");
    int channels;
    stbi_uc* pixels = stbi_load(path.c_str(), &width, &height, &channels, 3);
    ASSERT_TRUE(pixels);
    picture.assign(pixels, pixels + width * height * 3);
    stbi_image_free(pixels);
  }
  Colour At(glm::vec2 screen) const {
    int x = static_cast<int>(screen.x / 2), y = height - 1 - static_cast<int>(screen.y / 2);
    const std::uint8_t* pixel = &picture[(y * width + x) * 3];
    return {pixel[0], pixel[1], pixel[2]};
  }

  Gpu gpu;
  DrawList list;
  DrawContext context{list, {}, 0, {}};
  std::vector<std::uint8_t> picture;
  int width = 0, height = 0;
};

#define EXPECT_COLOUR(at, red, green, blue) \
  {                                         \
    Colour seen = At(at);                   \
    EXPECT_NEAR(seen.r, red, 2);            \
    EXPECT_NEAR(seen.g, green, 2);          \
    EXPECT_NEAR(seen.b, blue, 2);           \
  }

TEST_F(GpuTest, ShowsWhatTheVerticesSay) {
  Box({0, 0}, {720, 1280}, {.colour = {100, 150, 200}});
  Box({100, 100}, {200, 200}, {.colour = {255, 0, 0, 128}});
  Box({300, 100}, {400, 200}, {.colour = {100, 50, 0}, .additive = true});
  context.grey = 1;
  Box({100, 300}, {200, 400}, {.colour = {200, 0, 0}});
  context.grey = 0;
  Box({300, 300}, {400, 400}, {.colour = {200, 0, 0}, .flash = .5f});
  context.clip = ClipBox::Of({0, 0}, {150, 1280});
  Box({100, 500}, {200, 600}, {.colour = {0, 0, 0}});
  context.clip = {};
  int letter = Fonts::Find(ETypeface::Bold, U'I');
  const Letter& shape = Fonts::Get(letter);
  context.toScreen = {200, 0, 0, 200, {300, 500}};
  context.Box(shape.min, shape.max, Fonts::Area(letter), {.colour = {0, 0, 0}}, Fonts::Edge(.1f));
  context.Box(shape.min, shape.max, Fonts::Area(letter), {}, Fonts::Edge(0));
  Look();
  EXPECT_COLOUR(glm::vec2(1, 1), 100, 150, 200);
  EXPECT_COLOUR(glm::vec2(719, 1279), 100, 150, 200);
  EXPECT_COLOUR(glm::vec2(150, 150), 178, 75, 100);
  EXPECT_COLOUR(glm::vec2(350, 150), 200, 200, 200);
  EXPECT_COLOUR(glm::vec2(150, 350), 60, 60, 60);
  EXPECT_COLOUR(glm::vec2(350, 350), 228, 128, 128);
  EXPECT_COLOUR(glm::vec2(140, 550), 0, 0, 0);
  EXPECT_COLOUR(glm::vec2(160, 550), 100, 150, 200);
  float middle = 300 + 100 * shape.advance, top = 500 + .35f * 200;
  EXPECT_COLOUR(glm::vec2(middle, top), 255, 255, 255);
  float edge = 300 + 200 * (shape.max.x - static_cast<float>(Fonts::SPREAD) / 48);
  EXPECT_COLOUR(glm::vec2(edge + 10, top), 0, 0, 0);
  EXPECT_COLOUR(glm::vec2(edge + 26, top), 100, 150, 200);

  std::vector<std::uint8_t> before = picture;
  gpu.Restore();
  Look();
  EXPECT_EQ(picture, before);
}
}  // namespace
