#include "app/Compare.h"

#include <gtest/gtest.h>
#include <stb/stb_image_write.h>

namespace {
// A picture of one colour with a lighter box.
std::string Draw(std::string_view name, int left, int size, int shade) {
  constexpr int WIDTH = 720, HEIGHT = 1280;
  std::vector<std::uint8_t> rgb;
  for (int y = 0; y < HEIGHT; ++y)
    for (int x = 0; x < WIDTH; ++x) {
      const bool isInBox = x >= left && x < left + size && y >= 600 && y < 600 + size;
      for (int c = 0; c < 3; ++c) rgb.push_back(static_cast<std::uint8_t>(isInBox ? 180 : shade + (x + y) % 2 * 10));
    }
  const std::string path = fmt::format("{}/{}.png", testing::TempDir(), name);
  stbi_write_png(path.c_str(), WIDTH, HEIGHT, 3, rgb.data(), WIDTH * 3);
  return path;
}

TEST(Compare, SeesWhatMovedButNotHowFineItIsDrawn) {
  const std::string kept = testing::TempDir() + "/kept/first.png";
  EXPECT_NE(ComparePictures(Draw("first", 100, 60, 90), kept), "");
  ASSERT_EQ(KeepPicture(Draw("first", 100, 60, 90), kept), "");
  EXPECT_EQ(ComparePictures(Draw("same", 100, 60, 90), kept), "");
  EXPECT_EQ(ComparePictures(Draw("finer", 101, 60, 94), kept), "");
  const std::string moved = ComparePictures(Draw("moved", 120, 60, 90), kept);
  EXPECT_NE(moved.find("between 100 620 and 180 680 of the screen"), moved.npos) << moved;
  EXPECT_NE(ComparePictures(Draw("gone", 100, 0, 90), kept), "");
}
}  // namespace
