#include "pack/Packer.h"

#include <gtest/gtest.h>

#include <fstream>

void PackParts(Packer& packer);
void PackTemplates(Packer& packer);
std::vector<std::vector<std::string>> SplitPack(const Pack& pack);

namespace {
namespace fs = std::filesystem;

// A content folder of its own.
class PackerTest : public testing::Test {
 protected:
  void SetUp() override { fs::create_directories(folder); }
  void TearDown() override { fs::remove_all(folder); }
  void Write(const std::string& file, std::string_view text) {
    fs::create_directories((folder / "content" / file).parent_path());
    std::ofstream(folder / "content" / file) << text;
  }
  std::string Finish() { return packer.Write((folder / "out.pack").string()); }

  fs::path folder = fs::path(testing::TempDir()) / "hearthwall_packer_test";
  Packer packer{folder / "content", folder / "packages", folder / "memory"};
};

TEST_F(PackerTest, TemplatesKeepTheirLines) {
  Write("templates/ui/UIHelp.xml", "<!-- two\nlines -->\n<UIHelp>\n   <Text name=\"a  b\"/>\n</UIHelp>\n");
  PackTemplates(packer);
  ASSERT_EQ(Finish(), "");
  Pack pack;
  ASSERT_EQ(pack.Open((folder / "out.pack").string()), "");
  EXPECT_EQ(pack.FindText("template/UIHelp"),
            "<!--templates/ui/UIHelp.xml-->\n\n<UIHelp>\n<Text name=\"a  b\"/>\n</UIHelp>\n");
}

TEST_F(PackerTest, CollidersListenToLayersThatSomethingIsOn) {
  Write("templates/Enemy.xml", "<Node layer=\"Enemy\"/>");
  Write("templates/Trap.xml", "<Node layer=\"Tower\">\n  <Node Collider.watches=\"Enemy|Enemies\"/>\n</Node>");
  PackTemplates(packer);
  const std::string problems = Finish();
  EXPECT_NE(problems.find("Trap.xml:2:"), problems.npos) << problems;
  EXPECT_NE(problems.find("there is no Layer \"Enemies\""), problems.npos) << problems;
  EXPECT_EQ(std::count(problems.begin(), problems.end(), '\n'), 1) << problems;
}

TEST_F(PackerTest, AllProblemsAreNamedWithTheirPlaces) {
  Write("templates/Broken.xml", "<A>\n  <B>\n</A>");
  PackTemplates(packer);
  packer.Define("Picture", "common/panel");
  packer.Refer("Picture", "common/panel", {"tables/Prop.csv", 3, 1});
  packer.Refer("Picture", "common/panle", {"tables/Prop.csv", 12, 7});
  packer.Refer("Sound", "click", {"tables/Prop.csv", 2, 1});
  std::string problems = Finish();
  std::string content = (folder / "content").string();
  EXPECT_NE(problems.find(content + "/tables/Prop.csv:12:7: there is no Picture \"common/panle\"\n"), problems.npos)
      << problems;
  EXPECT_NE(problems.find("Prop.csv:2:1: there is no Sound \"click\"\n" + content + "/tables/Prop.csv:12"),
            problems.npos)
      << problems;
  EXPECT_NE(problems.find("Broken.xml:3:"), problems.npos) << problems;
  EXPECT_FALSE(fs::exists(folder / "out.pack"));
}

TEST_F(PackerTest, CutsAPackIntoTheOrderOfThePlayer) {
  Write("parts.txt", "# first\npage/everywhere music/build\n\npage/shop font/cjk\nmusic/moon\n");
  PackParts(packer);
  for (const char* place : {"everywhere", "shop"}) packer.Define("Place", place);
  for (const char* music : {"build", "moon"}) packer.Define("Sound", music);
  packer.Define("Typeface", "cjk");
  packer.Add({"picture/places", BytesOf("everywhere\nshop\nattic\neverywhere\n")});
  for (const char* name : {"page/0", "page/1", "page/2", "page/3", "music/build", "music/moon", "music/new", "font/cjk",
                           "font/bold", "table/new"})
    packer.Add({name});
  ASSERT_EQ(Finish(), "");
  Pack pack;
  ASSERT_EQ(pack.Open((folder / "out.pack").string()), "");
  using Names = std::vector<std::string>;
  EXPECT_EQ(
      SplitPack(pack),
      (std::vector<Names>{{"font/bold", "music/build", "page/0", "page/3", "parts", "picture/places", "table/new"},
                          {"font/cjk", "page/1"},
                          {"music/moon"},
                          {"music/new", "page/2"}}));
}

TEST_F(PackerTest, PartsNameWhatThereIs) {
  Write("parts.txt", "page/nowhere\nsound/click\n");
  PackParts(packer);
  const std::string problems = Finish();
  EXPECT_NE(problems.find("parts.txt:1:1: there is no Place \"nowhere\""), problems.npos) << problems;
  EXPECT_NE(problems.find("parts.txt:2:1: \"sound/click\" is neither"), problems.npos) << problems;
}

TEST_F(PackerTest, RemembersWorkButNoFailure) {
  int made = 0;
  auto make = [&] {
    ++made;
    return BytesOf("result");
  };
  EXPECT_FALSE(packer.Remember("key 1", [] { return std::nullopt; }));
  packer.Remember("key 1", make);
  EXPECT_EQ(packer.Remember("key 1", make), BytesOf("result"));
  EXPECT_EQ(made, 1);
  packer.Remember("key 2", make);
  EXPECT_EQ(made, 2);
}
}  // namespace
