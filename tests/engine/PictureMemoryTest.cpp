/*
 * Checks which picture pages hold a layer of texture memory, when they get there and how many came
 * too late. Each Show is one frame: it takes the set of pages seen and brings them in, with
 * expected pages loaded a slice at a time in between. The pictures, the places expected and the
 * game's pack are shared by the process, so SetUp loads the first and TearDown clears the second.
 * Tests that look at texels build their own PictureMemory with a function that receives them.
 */
#include "engine/PictureMemory.h"

#include <gtest/gtest.h>

#include <bit>
#include <filesystem>
#include <thread>

#include "engine/Pack.h"
#include "tests/support/ExpectLog.h"

namespace {
PageSet Pages(std::initializer_list<int> numbers) {
  PageSet pages = 0;
  for (int page : numbers) pages |= PageSet{1} << page;
  return pages;
}
// An expected page advances by SLICE rows with each Show.
constexpr int FRAMES = PICTURE_PAGE.y / PictureMemory::SLICE + 1;  // until an expected page has come

// Pages 0 to 9 are seen in the wood, 10 to 13 by the sea.
class Memory : public testing::Test {
 protected:
  void SetUp() override {
    std::string places;
    // Line i tells where page i is seen.
    for (int i = 0; i < 14; ++i) places += i < 10 ? "wood\n" : "sea\n";
    const std::string path = testing::TempDir() + "hearthwall_memory_test";
    const auto* text = reinterpret_cast<const std::byte*>(places.data());
    ASSERT_EQ(
        WritePack(path, {{"picture/index", WritePictures({}, 14)}, {"picture/places", {text, text + places.size()}}}),
        "");
    Pack pack;
    ASSERT_EQ(pack.Open(path), "");
    std::filesystem::remove(path);
    ASSERT_TRUE(LoadPictures(pack));
  }
  void TearDown() override { ExpectPictures({}); }
  // Each is filled with its number.
  static void OpenPages(std::initializer_list<int> pages) {
    std::vector<PackEntry> entries;
    for (int page : pages)
      entries.push_back(
          {fmt::format("page/{}", page), Compress(std::vector(SIZE, static_cast<std::byte>(page))), true});
    const std::string path = testing::TempDir() + "hearthwall_pages_test";
    ASSERT_EQ(WritePack(path, std::move(entries)), "");
    ASSERT_EQ(GamePack().Open(path), "");
    std::filesystem::remove(path);
  }
  static constexpr std::size_t SIZE = std::size_t{4} * PICTURE_PAGE.x * PICTURE_PAGE.y;
  float LayerOf(int page) const { return memory.Layers()[static_cast<std::size_t>(page)]; }

  PictureMemory memory;
};

TEST_F(Memory, WhatIsSeenIsThereEachInItsOwnLayer) {
  memory.Show(Pages({0, 1, 2, 3, 4, 5, 6, 7, 8}));
  std::set<float> layers;
  for (int page = 0; page < PictureMemory::LAYERS; ++page) layers.insert(LayerOf(page));
  EXPECT_EQ(layers.size(), static_cast<std::size_t>(PictureMemory::LAYERS));
  EXPECT_EQ(memory.Late(), 0) << "the first picture is nobody's delay";

  memory.Show(Pages({0, 1, 2, 4, 5, 6, 7, 8}));
  const float free = LayerOf(3);
  // Page 3 was the only one missing from the last frame, so its layer is the one to give up. Page
  // 9 was not announced and counts as late.
  memory.Show(Pages({0, 1, 2, 4, 5, 6, 7, 8, 9}));
  EXPECT_EQ(LayerOf(9), free) << "what was not seen for the longest time gives way";
  EXPECT_EQ(memory.Late(), 1);
}

TEST_F(Memory, WhatIsExpectedComesBeforeItIsSeenAndStays) {
  memory.Show(Pages({0, 1, 2}));
  ExpectPictures({"sea"});
  // Time for all four pages of the sea, one after another. The walk that follows needs more layers
  // than are left, and must take them from windows already seen, not from the sea.
  for (int i = 0; i < 4 * FRAMES; ++i) memory.Show(Pages({0, 1, 2}));
  for (int page : {3, 4, 5, 6}) memory.Show(Pages({0, 1, 2, page}));  // a walk through other windows
  // The pages of the walk came unannounced and may count as late, so only the difference matters.
  const int late = memory.Late();
  memory.Show(Pages({0, 10, 11, 12, 13}));
  EXPECT_EQ(memory.Late(), late);
}

TEST_F(Memory, WhatIsSeenHalfwayIsFinishedAtOnce) {
  memory.Show(Pages({0}));
  ExpectPictures({"sea"});
  memory.Show(Pages({0}));
  // Page 10 is seen after a single frame of loading, so the rest cannot be spread out any more and
  // it counts as late.
  memory.Show(Pages({0, 10}));
  EXPECT_EQ(memory.Late(), 1);
  EXPECT_NE(LayerOf(10), LayerOf(0));
}

TEST_F(Memory, AFrameWaitsOnlyForTheRowsThatItShows) {
  OpenPages({0});
  int handed = 0;
  PictureMemory real([&](int, int row, std::span<const std::byte> texels) {
    EXPECT_EQ(row, handed);
    handed += static_cast<int>(texels.size()) / 4 / PICTURE_PAGE.x;
  });
  PageRows rows{};
  // Just the first 300 rows of page 0 are shown, so the first frame must wait for these and may
  // run over by one slice at most.
  rows[0] = 300;
  real.Show(Pages({0}), [&] { return rows; });
  EXPECT_GE(handed, 300);
  EXPECT_LE(handed, 300 + PictureMemory::SLICE);
  // The rest is unpacked in the background. The sleep gives it time, and the limit keeps a failure
  // from hanging the test.
  for (int i = 0; i < 10'000 && handed < PICTURE_PAGE.y; ++i) {
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
    real.Show(Pages({0}), [&] { return rows; });
  }
  EXPECT_EQ(handed, PICTURE_PAGE.y);
  EXPECT_EQ(real.Late(), 0);
}

TEST_F(Memory, WhatIsOnItsWayTakesNoSecondLayer) {
  memory.Show(Pages({0}));
  ExpectPictures({"sea"});
  memory.Show(Pages({0}));
  memory.Show(Pages({0, 1, 2, 3, 4, 5, 6, 7, 10}));  // as many as there is room for
  // Pages 1 to 7 and page 10. If 10 took another layer beside the one it is loading into, the nine
  // pages would not fit.
  EXPECT_EQ(memory.Late(), 8);
}

TEST_F(Memory, WhatIsOnlyExpectedMakesRoom) {
  memory.Show(Pages({0, 1, 2, 3, 4, 5, 6, 7}));
  ExpectPictures({"sea"});
  memory.Show(Pages({0, 1, 2, 3, 4, 5, 6, 7}));
  memory.Show(Pages({0, 1, 2, 3, 4, 5, 6, 7, 8}));  // all layers, and one of them waits for the sea
  std::set<float> layers;
  for (int page = 0; page < PictureMemory::LAYERS; ++page) layers.insert(LayerOf(page));
  EXPECT_EQ(layers.size(), static_cast<std::size_t>(PictureMemory::LAYERS));
}

// Two pages that are unpacked beside the game, one of them overtaken by the player's eye.
TEST_F(Memory, EachPageIsHandedOverWhole) {
  OpenPages({0, 10, 11, 12, 13});
  // Declared before real, whose function writes into it, so it is destroyed after it.
  std::map<int, std::vector<int>> held;  // by layer, the number of the page in each row
  PictureMemory real([&](int layer, int row, std::span<const std::byte> texels) {
    ASSERT_EQ(std::ranges::count(texels, texels[0]), static_cast<std::ptrdiff_t>(texels.size()));
    std::vector<int>& rows = held[layer];
    // Rows that were never handed over stay at -1 and fail the comparison at the end.
    rows.resize(PICTURE_PAGE.y, -1);
    std::fill_n(rows.begin() + row, texels.size() / 4 / PICTURE_PAGE.x, static_cast<int>(texels[0]));
  });
  real.Show(Pages({0}));
  ExpectPictures({"sea"});
  real.Show(Pages({0}));
  // The sea is on its way when page 11 is seen, and 10 only a frame later. Rows of one must not
  // end up in the layer of the other.
  real.Show(Pages({0, 11}));
  real.Show(Pages({0, 10, 11}));
  for (int page : {0, 10, 11}) {
    const int layer = static_cast<int>(real.Layers()[static_cast<std::size_t>(page)]);
    EXPECT_EQ(held[layer], std::vector<int>(PICTURE_PAGE.y, page));
  }
}

// Page 1 lies in a part of the pack that is not here yet.
TEST_F(Memory, WhatHasNotComeIsLeftOutAndSeenAsSoonAsItCan) {
  const std::string path = testing::TempDir() + "hearthwall_first_part";
  const std::string_view later = "nowhere page/1\n";
  const auto* text = reinterpret_cast<const std::byte*>(later.data());
  ASSERT_EQ(WritePack(path, {{"picture/index", WritePictures({}, 14)},
                             {std::string(Pack::LATER), {text, text + later.size()}}}),
            "");
  Pack pack;
  ASSERT_EQ(pack.Open(path), "");
  ASSERT_TRUE(LoadPictures(pack));
  EXPECT_EQ(ComingPages(), Pages({1}));
  memory.Show(Pages({0, 1}));
  memory.Show(Pages({0, 1}));
  EXPECT_GE(LayerOf(0), 0);
  EXPECT_LT(LayerOf(1), 0) << "the shader draws nothing of it";
  EXPECT_EQ(memory.Late(), 0);

  ASSERT_EQ(WritePack(path, {{"page/1"}}), "");
  Pack part;
  ASSERT_EQ(part.Open(path), "");
  std::filesystem::remove(path);
  pack.Cover(std::move(part));
  // The pack has changed since LoadPictures, so the pages must be looked for again before page 1
  // can come. It then arrives slice by slice although it is already in view.
  LookForPages(pack);
  for (int i = 0; i <= FRAMES; ++i) memory.Show(Pages({0, 1}));
  EXPECT_GE(LayerOf(1), 0);
  EXPECT_EQ(memory.Late(), 0) << "the gap was seen before, and no frame waits for it";
}

TEST_F(Memory, TooMuchAtOnceIsSaidOnce) {
  ExpectLog("more pictures are seen at once");
  // Ten pages for nine layers, three frames in a row, but one message.
  for (int i = 0; i < 3; ++i) memory.Show(Pages({0, 1, 2, 3, 4, 5, 6, 7, 8, 9}));
}
}  // namespace
