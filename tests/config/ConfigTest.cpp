#include "config/Config.h"

#include <gtest/gtest.h>

#include "config/ConfigLoader.h"
#include "config/ConstValue.h"
#include "config/Towers.h"
#include "tests/support/ExpectLog.h"

using namespace std::string_view_literals;

namespace {
struct ThingCfg {
  int ID = 0;
  std::string Name;
  bool IsBig = false;
  double Weight = 0;
  std::vector<int> Parts;
  std::vector<TextKey> Lines;
  std::vector<std::vector<int>> Shape;
  FIELDS(ID, Name, IsBig, Weight, Parts, Lines, Shape)
};
using ThingConfig = ConfigTable<ThingCfg>;

std::vector<std::byte> Packed(std::vector<ThingCfg> rows) {
  ThingConfig table;
  table.Rows().As<std::vector<ThingCfg>>() = std::move(rows);
  table.Index();
  return table.Bytes();
}

std::vector<std::byte> Bytes(std::string_view text) {
  auto* start = reinterpret_cast<const std::byte*>(text.data());
  return {start, start + text.size()};
}

// One record as the format describes it, byte by byte.
const auto ONE_THING = Bytes(
    "\1\0\0\0"  // one record
    "\5\0\0\0"  // ID
    "\3"
    "W\xC3\xA4"                         // Name
    "\2"                                // IsBig: anything but 0
    "\0\0\0\0\0\0\xF8\x3F"              // Weight
    "\2\0\0\0\7\0\0\0\xFF\xFF\xFF\xFF"  // Parts
    "\1\0\0\0\1x"                       // Lines
    "\2\0\0\0\3\0\0\0"                  // Shape: two rows of three
    "\1\0\0\0\2\0\0\0\3\0\0\0\4\0\0\0\5\0\0\0\6\0\0\0"sv);

TEST(Config, ReadsAndWritesTheStoredForm) {
  ThingConfig table;
  table.Read(ONE_THING);
  ASSERT_TRUE(table.IsLoad());
  const ThingCfg* thing = table.Row(5);
  ASSERT_TRUE(thing);
  EXPECT_EQ(thing->Name, "Wä");
  EXPECT_TRUE(thing->IsBig);
  EXPECT_EQ(thing->Weight, 1.5);
  EXPECT_EQ(thing->Parts, (std::vector{7, -1}));
  EXPECT_EQ(thing->Lines, (std::vector<TextKey>{"x"}));
  EXPECT_EQ(thing->Shape, (std::vector<std::vector<int>>{{1, 2, 3}, {4, 5, 6}}));
  EXPECT_EQ(table.Row(6), nullptr);

  ThingConfig again;
  again.Read(table.Bytes());
  EXPECT_EQ(again.Bytes(), table.Bytes());
  EXPECT_EQ(again.Row(5)->Shape, thing->Shape);
}

TEST(Config, LongTextsHaveALongerPrefix) {
  for (std::size_t length : {127, 128, 200, 20000}) {
    SCOPED_TRACE(length);
    const auto bytes = Packed({{.ID = 1, .Name = std::string(length, 'a')}});
    if (length == 200) {
      EXPECT_EQ(bytes[8], std::byte{0xC8});
      EXPECT_EQ(bytes[9], std::byte{0x01});
    }
    ThingConfig table;
    table.Read(bytes);
    EXPECT_EQ(table.Row(1)->Name.size(), length);
  }
}

TEST(Config, RefusesDamagedAssets) {
  for (std::size_t length = 0; length < ONE_THING.size(); ++length) {
    SCOPED_TRACE(length);
    ThingConfig table;
    ExpectLog("cfg_thing is damaged");
    table.Read(std::span(ONE_THING).first(length));
    EXPECT_FALSE(table.IsLoad());
    EXPECT_EQ(table.Row(5), nullptr);
  }
  const struct {
    const char* what;
    std::size_t at;
    std::vector<std::byte> bytes;
  } CASES[] = {
      {"more records than bytes", 0, Bytes("\xFF\xFF\xFF\x7F"sv)},
      {"a text longer than the asset", 8, Bytes("\xFF\xFF\xFF\xFF\x0F"sv)},
      {"a length without end", 8, Bytes("\xFF\xFF\xFF\xFF\xFF"sv)},
      {"a negative list", 21, Bytes("\xFF\xFF\xFF\xFF"sv)},
      {"a list longer than the asset", 21, Bytes("\xFF\xFF\xFF\x3F"sv)},
      {"a shape that overflows", 39, Bytes("\xFF\xFF\xFF\x7F\xFF\xFF\xFF\x7F"sv)},
      {"a shape of nothing", 39, Bytes("\xFF\xFF\xFF\x7F\0\0\0\0"sv)},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.what);
    auto data = ONE_THING;
    std::copy(c.bytes.begin(), c.bytes.end(), data.begin() + static_cast<std::ptrdiff_t>(c.at));
    ThingConfig table;
    ExpectLog("cfg_thing is damaged");
    table.Read(data);
    EXPECT_FALSE(table.IsLoad());
  }
}

struct OldThingCfg {
  int ID = 0;
  bool IsBig = false;
  FIELDS(ID, IsBig)
};
struct NewThingCfg {
  int ID = 0;
  bool IsBig = false;
  int Age = 7;
  FIELDS(ID, IsBig, Age)
  static constexpr std::size_t LATER = 1;
};

TEST(Config, ALaterFieldSpoilsNoAsset) {
  ConfigTable<NewThingCfg> table, again, cut;
  const auto old = Bytes("\2\0\0\0\5\0\0\0\1\6\0\0\0\0"sv);
  table.Read(old);
  ASSERT_TRUE(table.IsLoad());
  EXPECT_TRUE(table.Row(5)->IsBig);
  EXPECT_EQ(table.Row(6)->Age, 7);

  table.Rows().As<std::vector<NewThingCfg>>()[1].Age = 40;
  const std::vector<std::byte> bytes = table.Bytes();
  again.Read(bytes);
  EXPECT_EQ(again.Row(6)->Age, 40);
  ConfigTable<OldThingCfg> before;
  before.Read(bytes);
  EXPECT_TRUE(before.IsLoad() && before.Row(5)->IsBig) << "an older game reads what it knows";
  ExpectLog("cfg_newthing is damaged");
  cut.Read(std::span(bytes).first(bytes.size() - 1));
  EXPECT_FALSE(cut.IsLoad());
}

TEST(Config, AnEmptyTableIsLoaded) {
  for (const auto& data : {Bytes("\0\0\0\0"sv), Bytes("\xFF\xFF\xFF\xFF"sv)}) {
    ThingConfig table;
    table.Read(data);
    EXPECT_TRUE(table.IsLoad());
    EXPECT_EQ(table.Row(0), nullptr);
  }
}

TEST(Config, TheFirstOfTwoEqualKeysCounts) {
  ThingConfig table;
  ExpectLog("Thing config has same key ID: 5");
  table.Read(Packed({{.ID = 5, .Name = "first"}, {.ID = 7}, {.ID = 5, .Name = "second"}}));
  EXPECT_TRUE(table.IsLoad());
  EXPECT_EQ(table.Row(5)->Name, "first");
  EXPECT_EQ(table.Rows().As<std::vector<ThingCfg>>().size(), 3u);
  ConstConfig::SetList({{.key = "Key", .value_1 = 1}, {.key = "key", .value_1 = 2}});
  EXPECT_EQ(ConstConfig::Get("key")->value_1, 2);
  EXPECT_EQ(ConstConfig::Get("KEY"), nullptr);
}

TEST(Config, KeepsTheNamesAndTheOrderOfItsTables) {
  std::set<std::string> assets;
  for (const TableBase* table : ConfigLoader::Tables()) assets.insert(table->Asset());
  EXPECT_EQ(assets.size(), ConfigLoader::Tables().size()) << "two have the same name";
  EXPECT_TRUE(assets.contains("cfg_toweruplevel"));
  EXPECT_EQ(ConfigLoader::Tables()[0]->Asset(), "cfg_iap");
}
}  // namespace
