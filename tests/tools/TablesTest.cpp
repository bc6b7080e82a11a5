#include <gtest/gtest.h>

#include <fstream>

#include "config/Levels.h"
#include "config/Progress.h"
#include "config/Texts.h"
#include "pack/Packer.h"
#include "pack/TableRows.h"
#include "tests/support/ExpectLog.h"

void PackTables(Packer& packer);

namespace {
namespace fs = std::filesystem;

// Packs a content folder that holds these files and nothing else; answers the problems without the folder's name.
std::string Pack(const std::vector<std::pair<std::string, std::string>>& files) {
  const fs::path folder = fs::path(testing::TempDir()) / "hearthwall_tables_test";
  fs::remove_all(folder);
  for (const auto& [name, text] : files) {
    fs::create_directories((folder / "content" / name).parent_path());
    std::ofstream(folder / "content" / name) << text;
  }
  Packer packer(folder / "content", folder / "packages", folder / "memory");
  PackTables(packer);
  std::string problems = packer.Write((folder / "out.pack").string());
  const std::string prefix = (folder / "content").string() + "/";
  for (std::size_t at; (at = problems.find(prefix)) != problems.npos;) problems.erase(at, prefix.size());
  fs::remove_all(folder);
  return problems;
}

TEST(Tables, CsvBecomesRecordsAndCsvAgain) {
  const std::string waves =
      "ID,Amplification,DropBox,Raid,RaidStart,Group_1\n"
      "101,100 4,102:3 1:5/2:1,/2108:3,3:eff_raid,2101:8 2102:2\n"
      "102,,,,,2101:1\n";
  const std::string pending = "PropCfg 1\nPropCfg 2\nPropCfg 102\nMonsterCfg 2101\nMonsterCfg 2102\nMonsterCfg 2108\n";
  ASSERT_EQ(Pack({{"tables/Wave.csv", waves}, {"pending.txt", pending}}), "");
  const WaveCfg* wave = WaveConfig::Get(101);
  ASSERT_TRUE(wave);
  EXPECT_EQ(wave->Amplification, (std::vector{100, 4}));
  EXPECT_EQ(wave->DropBox, "102|3|1|5;2|1");
  EXPECT_EQ(wave->Raid, ";2108|3");
  EXPECT_EQ(wave->RaidStart, "3|eff_raid");
  EXPECT_EQ(wave->Group_1, "2101|8;2102|2");
  EXPECT_EQ(WriteTable(WaveConfig::Instance()), waves);
}
}  // namespace
