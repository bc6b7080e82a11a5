/*
 * Writes a list of pictures into a temporary pack, reads it back through LoadPictures and looks
 * entries up by name. Load deletes the pack's file before it reads the list, so the open pack has
 * to serve it without the path. The pack itself is gone when Load returns, and the tests look at
 * what the latest load left behind.
 */
#include "engine/Pictures.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "engine/Pack.h"
#include "tests/support/ExpectLog.h"

namespace {
bool Load(const std::vector<std::byte>& index) {
  std::string path = testing::TempDir() + "hearthwall_pictures_test";
  Pack pack;
  WritePack(path, {{"picture/index", index}});
  EXPECT_EQ(pack.Open(path), "");
  std::filesystem::remove(path);
  return LoadPictures(pack);
}

const std::vector<PictureInfo> TWO{
    {.name = "icon/bow",
     .page = 1,
     .left = 10,
     .top = 20,
     .right = 30,
     .bottom = 50,
     .drawnMin = {1, 2},
     .drawnMax = {11, 17},
     .size = {12, 20},
     .pivot = {.5f, 0}},
    {.name = "common/panel",
     .right = 180,
     .bottom = 180,
     .drawnMax = {120, 120},
     .size = {120, 120},
     .insets = {44, 44, 44, 48}},
};

TEST(Pictures, AreFoundByName) {
  ASSERT_TRUE(Load(WritePictures(TWO, 2)));
  EXPECT_EQ(PicturePages(), 2);
  const PictureInfo* bow = FindPicture("icon/bow");
  ASSERT_TRUE(bow);
  EXPECT_EQ(bow->page, 1);
  EXPECT_EQ(bow->bottom, 50);
  EXPECT_EQ(bow->drawnMax, glm::vec2(11, 17));
  EXPECT_EQ(bow->pivot, glm::vec2(.5f, 0));
  ASSERT_TRUE(FindPicture("common/panel"));
  EXPECT_EQ(FindPicture("common/panel")->insets, (Insets{44, 44, 44, 48}));
  EXPECT_FALSE(FindPicture("icon"));
}

TEST(Pictures, ADamagedListLeavesNone) {
  std::vector<std::byte> sound = WritePictures(TWO, 2);
  // The cuts at 0, 41, 82 and so on stay below the full size, so each of these lists lacks its
  // end.
  for (std::size_t size = 0; size < sound.size(); size += 41) {
    ExpectLog("no sound list of pictures");
    ASSERT_FALSE(Load({sound.begin(), sound.begin() + static_cast<std::ptrdiff_t>(size)}));
    ASSERT_FALSE(FindPicture("common/panel"));
  }
  auto tooFewPages = WritePictures(TWO, 1);
  ExpectLog("no sound list of pictures");
  EXPECT_FALSE(Load(tooFewPages));
  auto outside = TWO;
  // One unit past the width of the page is enough to refuse the whole list.
  outside[0].right = PICTURE_PAGE.x + 1;
  ExpectLog("no sound list of pictures");
  EXPECT_FALSE(Load(WritePictures(outside, 2)));
}
}  // namespace
