/*
 * Writes small packs to a temporary file, opens them and checks what can be read, also after the
 * file was replaced, covered by newer packs, cut short or damaged. WritePack and Open return an
 * empty string on success and otherwise a message, which is why results are compared with "". A
 * Pack keeps its content until Open is called again or Cover lays another one over it.
 */
#include "engine/Pack.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/Random.h"
#include "tests/support/ExpectLog.h"

namespace {
std::vector<std::byte> Bytes(std::string_view text) {
  auto* start = reinterpret_cast<const std::byte*>(text.data());
  return {start, start + text.size()};
}

class PackFile : public testing::Test {
 protected:
  void SetUp() override {
    ASSERT_EQ(WritePack(path, {{"table/b", Bytes("second")},
                               {"table/a", Compress(Bytes(std::string(5000, 'x'))), true},
                               {"empty", Compress({}), true},
                               {"sound/click", Bytes("tick")}}),
              "");
  }
  void TearDown() override { std::filesystem::remove(path); }

  std::string Read() {
    std::ifstream in(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(in), {}};
  }
  // The stream is a temporary, so the file is closed and complete when this returns.
  void Write(std::string_view bytes) { std::ofstream(path, std::ios::binary) << bytes; }

  std::string path = testing::TempDir() + "hearthwall_pack_test";
};

TEST_F(PackFile, GivesBackWhatWasWritten) {
  Pack pack;
  ASSERT_EQ(pack.Open(path), "");
  EXPECT_EQ(pack.FindText("table/b"), "second");
  EXPECT_EQ(pack.FindText("table/a"), std::string(5000, 'x'));
  // The same address twice: the entry is unpacked once and kept.
  EXPECT_EQ(pack.FindText("table/a").data(), pack.FindText("table/a").data());
  EXPECT_TRUE(pack.Contains("empty"));
  // An entry without bytes looks like an absent one to Find. Only Contains tells them apart.
  EXPECT_TRUE(pack.Find("empty").empty());
  EXPECT_FALSE(pack.Contains("table"));
  EXPECT_EQ(pack.Names("table/"), (std::vector<std::string_view>{"table/a", "table/b"}));

  std::vector<std::byte> page(5000);
  EXPECT_TRUE(pack.ReadInto("table/a", page));
  EXPECT_EQ(page, Bytes(std::string(5000, 'x')));
  // The target must have exactly the size of the entry: table/b has 6 bytes, not 5000.
  EXPECT_FALSE(pack.ReadInto("table/b", page));
  EXPECT_FALSE(pack.ReadInto("table/c", page));
}

TEST_F(PackFile, StaysReadableWhileANewOneIsWritten) {
  Pack pack;
  ASSERT_EQ(pack.Open(path), "");
  ASSERT_EQ(WritePack(path, {{"table/b", Bytes("newer")}}), "");
  EXPECT_EQ(pack.FindText("table/b"), "second");
  ASSERT_EQ(pack.Open(path), "");
  EXPECT_EQ(pack.FindText("table/b"), "newer");
}

TEST_F(PackFile, IsCoveredByNewerOnes) {
  Pack pack;
  ASSERT_EQ(pack.Open(path), "");
  // Declared after pack, so it is joined before pack is destroyed. It reads while Cover swaps the
  // entry, and may see old or new text but no gap.
  const std::jthread reader([&pack] {  // a page may be on its way meanwhile
    for (int i = 0; i < 20'000; ++i) EXPECT_FALSE(pack.FindText("table/b").empty());
  });
  for (const char* text : {"newer", "newest"}) {
    ASSERT_EQ(WritePack(path, {{"table/b", Bytes(text)}, {"table/c", Bytes("more")}}), "");
    Pack cover;
    ASSERT_EQ(cover.Open(path), "");
    pack.Cover(std::move(cover));
    EXPECT_EQ(pack.FindText("table/b"), text);
  }
  EXPECT_EQ(pack.FindText("table/c"), "more");
  EXPECT_EQ(pack.FindText("sound/click"), "tick");
}

TEST_F(PackFile, KnowsWhatIsStillComing) {
  ASSERT_EQ(
      WritePack(path, {{"table/a", Bytes("first")}, {std::string(Pack::LATER), Bytes("b music/b\nc page/0 page/1\n")}}),
      "");
  Pack pack;
  ASSERT_EQ(pack.Open(path), "");
  // Each line of the LATER entry names a file and then what it will bring. page/1 is promised by
  // c, so c overtakes b. Nothing promises page/2.
  const std::vector<std::string> seen{"page/1", "page/2"};
  EXPECT_EQ(std::filesystem::path(pack.NextPart(seen)).filename(), "c") << "what somebody waits for comes first";
  for (const auto& [file, name] : {std::pair("b", "music/b"), {"c", "page/0"}}) {
    const std::string part = std::filesystem::path(path).replace_filename(file).string();
    // Without a wish the parts come in the order they are listed, as files beside the pack.
    // Covering with one moves NextPart on to the next, and c counts as arrived although it brings
    // page/0 without page/1.
    EXPECT_EQ(pack.NextPart(), part);
    EXPECT_TRUE(pack.IsComing(name));
    EXPECT_FALSE(pack.Contains(name));
    ASSERT_EQ(WritePack(part, {{name, Bytes("here")}}), "");
    Pack cover;
    ASSERT_EQ(cover.Open(part), "");
    pack.Cover(std::move(cover));
    std::filesystem::remove(part);
    EXPECT_FALSE(pack.IsComing(name));
    EXPECT_EQ(pack.FindText(name), "here");
  }
  EXPECT_EQ(pack.NextPart(), "");
  EXPECT_FALSE(pack.IsComing("table/a"));
  EXPECT_FALSE(pack.IsComing("table/b")) << "nobody promised it";
}

TEST_F(PackFile, RefusesADamagedFile) {
  std::string sound = Read();
  Pack pack;
  // Every seventh length short of the whole file, beginning with an empty one. A refused pack must
  // not offer entries either.
  for (std::size_t size = 0; size < sound.size(); size += 7) {
    Write(sound.substr(0, size));
    ASSERT_NE(pack.Open(path), "") << size;
    ASSERT_FALSE(pack.Contains("table/b"));
  }
  for (std::size_t at = 0; at < sound.size(); ++at) {  // small entries share the sum of the index
    std::string damaged = sound;
    damaged[at] = static_cast<char>(damaged[at] ^ 0x10);
    Write(damaged);
    ASSERT_NE(pack.Open(path), "") << at;
  }
}

TEST_F(PackFile, ReadsADamagedEntryAsAbsentAndSaysSoOnce) {
  // Noise hardly shrinks, so page/0 stays large and the byte changed below falls into it. Open
  // does not notice damage in such a large entry; it shows when the entry is first read.
  std::vector<std::byte> noise(300'000);
  for (std::byte& b : noise) b = static_cast<std::byte>(Random::Looks().Next());
  ASSERT_EQ(WritePack(path, {{"page/0", Compress(noise), true}, {"sound/click", Bytes("tick")}}), "");
  std::string bytes = Read();
  bytes[1000] = static_cast<char>(bytes[1000] ^ 0x55);
  Write(bytes);
  Pack pack;
  ASSERT_EQ(pack.Open(path), "");
  ExpectLog("page/0 in the pack is damaged");
  EXPECT_TRUE(pack.Find("page/0").empty());
  // The second read is empty again but adds no second message.
  EXPECT_TRUE(pack.Find("page/0").empty());
  EXPECT_EQ(pack.FindText("sound/click"), "tick");
}

TEST(Pack, RefusesANameTwice) { EXPECT_NE(WritePack(testing::TempDir() + "twice", {{"a"}, {"a"}}), ""); }
}  // namespace
