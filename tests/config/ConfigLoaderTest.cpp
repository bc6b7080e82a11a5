#include "config/ConfigLoader.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "config/ConstValue.h"
#include "engine/Pack.h"
#include "engine/Task.h"
#include "tests/support/Content.h"
#include "tests/support/ExpectLog.h"

namespace {
class ConfigLoaderTest : public testing::Test {
 protected:
  void SetUp() override {
    for (TableBase* table : ConfigLoader::Tables()) table->Clear();
  }
  void TearDown() override {
    SetUp();
    OpenContent();  // others go on with that
    std::filesystem::remove(path);
  }
  // A pack with all tables but one; one of them sets a constant.
  void OpenPack(std::string_view missing) {
    ConstConfig::SetList({{.key = "StaminaCostLevel", .value_1 = 6}});
    std::vector<PackEntry> entries;
    for (const TableBase* table : ConfigLoader::Tables())
      if (table->Asset() != missing) entries.push_back({"table/" + table->Asset(), table->Bytes()});
    ConstConfig::Instance().Clear();
    ASSERT_EQ(WritePack(path, std::move(entries)), "");
    ASSERT_EQ(GamePack().Open(path), "");
  }
  std::string path = testing::TempDir() + "hearthwall_tables.pack";
  ConfigLoader& loader = ConfigLoader::Instance();
};

TEST_F(ConfigLoaderTest, ConstantsWaitForTheLastTable) {
  ConstValue::StaminaCostLevel = 5;
  OpenPack("cfg_audio");
  loader.Load();
  EXPECT_EQ(loader.GetProgress(), 0);  // never inside the call
  ExpectLog("load config failed: cfg_audio");
  Tasks::StepFrame();
  EXPECT_FLOAT_EQ(loader.GetProgress(), 1 - 1 / static_cast<float>(ConfigLoader::Tables().size()));
  EXPECT_EQ(ConstValue::StaminaCostLevel, 5);

  // The next start only needs what is missing, and no row appears twice.
  OpenPack("");
  loader.Load();
  Tasks::StepFrame();
  EXPECT_EQ(loader.GetProgress(), 1);
  EXPECT_EQ(ConstValue::StaminaCostLevel, 6);
  EXPECT_EQ(ConstConfig::GetList().size(), 1u);

  // applied once for each start
  ConstValue::StaminaCostLevel = 5;
  EXPECT_EQ(loader.GetProgress(), 1);
  EXPECT_EQ(ConstValue::StaminaCostLevel, 5);
  loader.Load();
  Tasks::StepFrame();
  EXPECT_EQ(loader.GetProgress(), 1);
  EXPECT_EQ(ConstValue::StaminaCostLevel, 6);
}
}  // namespace
