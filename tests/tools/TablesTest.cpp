#include <gtest/gtest.h>

#include <fstream>

#include "config/ConfigLoader.h"
#include "config/Levels.h"
#include "pack/Packer.h"
#include "pack/TableRows.h"
#include "tests/support/ExpectLog.h"

void PackTables(Packer& packer);

namespace {
namespace fs = std::filesystem;

fs::path Folder() { return fs::path(testing::TempDir()) / "hearthwall_tables_test"; }

// Packs a content folder that holds these files and nothing else; answers the problems without the folder's name.
std::string Pack(const std::vector<std::pair<std::string, std::string>>& files) {
  const fs::path folder = Folder();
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
      "102,150 4,,,,2101:1\n";
  const std::string pending =
      "Template eff_raid\n"
      "PropCfg 1\nPropCfg 2\nPropCfg 102\nMonsterCfg 2101\nMonsterCfg 2102\nMonsterCfg 2108\n";
  ASSERT_EQ(Pack({{"tables/Wave.csv", waves}, {"pending.txt", pending}}), "");
  const WaveCfg* wave = WaveConfig::Get(101);
  ASSERT_TRUE(wave);
  EXPECT_EQ(wave->Amplification, (std::vector{100, 4}));
  EXPECT_EQ(wave->DropBox, "102|3|1|5;2|1");
  EXPECT_EQ(wave->Raid, ";2108|3");
  EXPECT_EQ(wave->RaidStart, "3|eff_raid");
  EXPECT_EQ(wave->Group_1, "2101|8;2102|2");
  EXPECT_EQ(wave->Group_1.Pairs(), (std::vector<IntPair>{{2101, 8}, {2102, 2}}));
  ASSERT_EQ(wave->DropBox.Groups().size(), 2u);
  EXPECT_EQ(wave->DropBox.Groups()[0].Pairs(), (std::vector<IntPair>{{102, 3}, {1, 5}}));
  EXPECT_EQ(WriteTable(WaveConfig::Instance()), waves);
}

// All tables of the game, printed as CSV and packed again, are the same.
TEST(Tables, PrintedTablesAreTheSameTables) {
  Packer packer("content", Folder() / "packages", Folder() / "memory");
  PackTables(packer);
  std::vector<std::pair<std::string, std::string>> files;
  std::vector<std::vector<std::byte>> assets;
  for (const TableBase* table : ConfigLoader::Tables()) {
    files.emplace_back("tables/" + table->Name() + ".csv", WriteTable(*table));
    assets.push_back(table->Bytes());
  }
  Pack(files);
  for (std::size_t i = 0; i < assets.size(); ++i)
    EXPECT_TRUE(ConfigLoader::Tables()[i]->Bytes() == assets[i]) << files[i].first;
  EXPECT_GT(LevelConfig::GetList().size(), 0u) << "start the tests in the project's own folder";
}

TEST(Tables, EveryAssetIsReadAsItWasWritten) {
  for (TableBase* table : ConfigLoader::Tables()) {
    SCOPED_TRACE(table->Name());
    const FieldRef& rows = table->Rows();
    rows.type->resize(rows.value, 2);
    int next = 1;  // every value is another one, so that no two fields can change places
    const auto fill = [&](auto& self, const FieldRef& field) -> void {
      switch (field.type->kind) {
        case Type::Bool: field.As<bool>() = next++ % 2; break;
        case Type::Int:
        case Type::Enum: field.As<int>() = next++; break;
        case Type::Double: field.As<double>() = next++ + 0.25; break;
        case Type::Text: field.As<std::string>() = fmt::format("text {}", next++); break;
        default:
          field.type->resize(field.value, 2);
          for (std::size_t i = 0; i < 2; ++i) self(self, field.type->item(field.value, i));
      }
    };
    for (std::size_t row = 0; row < 2; ++row) {
      std::vector<FieldRef> fields;
      rows.type->itemType->fields(rows.type->item(rows.value, row).value, fields);
      for (const FieldRef& field : fields) fill(fill, field);
    }
    const auto bytes = table->Bytes();
    table->Clear();
    table->Read(bytes);
    EXPECT_EQ(table->Bytes(), bytes);
    EXPECT_EQ(rows.type->count(rows.value), 2u);
    table->Clear();
  }
}

TEST(Tables, FindEachMistake) {
  const std::string TEXT = "key,en,zh,tc,de,fr,es,pt,ko,ja\n";
  const struct {
    std::string file, text, problem;
  } CASES[] = {
      // one cell
      {"tables/Talents.csv", "", "tables/Talents.csv: there is no such table"},
      {"tables/Talent.csv", "ID,Nme\n", "Talent.csv:1:4: Talent has no column \"Nme\""},
      {"tables/Talent.csv", "ID,Name,Name\n", "Talent.csv:1:9: a second column"},
      {"tables/Talent.csv", "Name\n", "Talent.csv:1:1: the column \"ID\" is missing"},
      {"tables/Talent.csv", "ID,Name\n# a note\n\n7,\"tal\n", "Talent.csv:4:1: a quote is not closed"},
      {"tables/Talent.csv", "ID,Name\n7,a,b\n", "Talent.csv:2:5: more cells than columns"},
      {"tables/Talent.csv", "ID,Name\n,a\n", "Talent.csv:2:1: ID is empty"},
      {"tables/Talent.csv", "ID\n7\n8\n7\n", "Talent.csv:4:1: a second row with the ID 7"},
      {"tables/Talent.csv", "ID,AttriType\n7,Atk Atkk\n", "Talent.csv:2:7: AttriType: \"Atkk\" does not fit"},
      {"tables/Talent.csv", "ID,TargetType\n7,Toer\n", "does not fit, one of None Home Tower Skill Hero Battle"},
      {"tables/Talent.csv", "ID,CostType:CostValue\n7,1:5 2\n", "Talent.csv:2:7: CostType: \"2\" needs 2 parts"},
      {"tables/Wave.csv", "ID,Group_1\n101,2101|8\n", "Wave.csv:2:5: Group_1: lists are written like"},
      {"tables/Wave.csv", "ID,Group_1\n101,2101:8/2102:1\n", "Wave.csv:2:12: Group_1: no place for a second entry"},
      {"tables/Wave.csv", "ID,Group_1\n101,rat:8\n", "Wave.csv:2:5: Group_1: \"rat\" is no number"},
      // names that nobody gave
      {"tables/Talent.csv", "ID,CostType\n7,1 3\n", "Talent.csv:2:5: there is no PropCfg \"3\""},
      {"tables/Talent.csv", "ID,AttriType\n7,Atk\n", "Talent.csv:2:3: there is no AttributeCfg \"1\""},
      {"tables/Talent.csv", "ID,Name\n7,talent_drill\n", "Talent.csv:2:3: there is no Text \"talent_drill\""},
      {"tables/Talent.csv", "ID,Icon\n7,drill\n", "Talent.csv:2:3: there is no Picture \"icon/drill\""},
      {"tables/Prop.csv", "ID,Icon,Atlas\n7,card,Shop\n", "Prop.csv:2:3: there is no Picture \"shop/card\""},
      {"tables/Buff.csv", "ID,Actor\n7,BuffDogde\n", "Buff.csv:2:3: there is no Buff \"BuffDogde\""},
      {"tables/Bullet.csv", "ID,Res\n7,bullet\n", "Bullet.csv:2:3: there is no Template \"bullet\""},
      {"tables/Audio.csv", "key,res\n7,click\n", "Audio.csv:2:3: there is no Sound \"click\""},
      {"tables/Level.csv", "ID,Map\n1,level_1\n", "Level.csv:2:3: there is no Layout \"level_1\""},
      {"tables/Goods.csv", "ID,BuyType:BuyID:BuyNum:BuyTimes:AddExp\n1,Ad:7:0:1:0\n",
       "Goods.csv:2:3: there is no RewardedVideoCfg \"7\""},
      {"tables/UnLock.csv", "ID,UnlockType,Condition\n1,Hero,9\n", "UnLock.csv:2:8: there is no RoleCfg \"9\""},
      {"tables/Activity.csv", "ID\n1\n", "Activity.csv: there is no ActivityCfg \"2\""},  // the code names it
      // rows that do not add up
      {"tables/Talent.csv", "ID,CostType,CostValue\n7,1 2,5\n",
       "Talent.csv:2:7: CostValue has 1 entries, CostType has 2"},
      {"tables/Talent.csv", "ID\n7\n", "Talent.csv:2:1: TargetType is missing"},
      {"tables/Talent.csv", "ID\n7\n6\n", "Talent.csv:3:1: talents rise"},
      {"tables/VIP.csv", "Level\n0\n2\n", "VIP.csv:3:1: 1 comes next"},
      {"tables/Building.csv", "ID,BuildingType\n40101,Road\n", "40101 is no id of a Road"},
      {"tables/Building.csv", "ID,BuildingType,Shape\n40101,Tower,1001\n", "a tower is made of 1000"},
      {"tables/Building.csv", "ID,BuildingType,Shape\n20101,Road,1/2 2/1\n", "all rows of a shape"},
      {"tables/TowerMerge.csv", "Key,Type,Level\n302,3,2\n", "TowerMerge.csv:2:7: there is no BuildingCfg \"40302\""},
      {"tables/Buff.csv", "ID,Actor,TriggerType\n7,BuffHeal,OnControl\n", "which never happens"},
      {"tables/Buff.csv", "ID,Actor,TriggerType\n7,BuffHeal,OnDoSkill\n", "has to say whom it answers to"},
      {"tables/Buff.csv", "ID,Actor\n7,BuffBurn\n", "BuffBurn piles up"},
      {"tables/Buff.csv", "ID,Actor\n7,BuffWang\n", "BuffWang holds nobody but enemies"},
      {"tables/RandBuff.csv", "ID,Weight\n7,300\n", "RandBuff.csv:2:1: is never offered"},
      {"tables/Wave.csv", "ID,Group_1\n101,2101:6 2102\n", "Wave.csv:2:5: an id and a count each"},
      {"tables/Wave.csv", "ID,DropBox\n101,1:14:2\n", "Wave.csv:2:5: an id and a count each"},
      {"tables/Skill.csv", "ID,Actor,BuffTrigger:BuffTarget\n7,SkillTower,8:Hero\n", "only Self and Target"},
      {"tables/Attribute.csv", "ID,Divide\nBullet,100\n", "Attribute.csv:2:8: the code reads Bullet with 1"},
      {"tables/Attribute.csv", "ID,BonusID\nAtk,AtkBonus\nAtkBonus,Hp\nHp,AtkBonus\n",
       "Attribute.csv:2:5: a bonus of a bonus"},
      {"tables/Prop.csv", "ID,RewardType,ExchangeID,ExchangeNum\n7,Hero,7,1\n",
       "Prop.csv:2:8: nobody is exchanged for a hero"},
      {"tables/RewardBox.csv", "id,Ids:probability:rewardnum\n7,1:0:5\n", "the weights sum up to nothing"},
      {"tables/Level.csv", "ID,WaveID\n1,101 103\n", "Level.csv:2:3: wave 2 of level 1 is called 102"},
      {"tables/Const.csv", "key,value_1\nMaxStamnia,5\n", "there is no constant MaxStamnia"},
      {"tables/Const.csv", "key,value_3\nRenameCost,2\n", "there is no constant RenameCost that this fits"},
      // texts
      {"texts/a.csv", TEXT + "a,b,b,b,b,b,b,b,b\n", "texts/a.csv:2:1: a has no text in ja"},
      {"texts/a.csv", TEXT + "a,{0},{0},{0},{0},{0},{1},{0},{0},{0}\n", "a.csv:2:23: es has [{1}], en has [{0}]"},
      {"texts/a.csv", TEXT + "a,{x},b,b,b,b,b,b,b,b\n", "a.csv:2:3: \"{x}\" is no placeholder"},
      {"texts/a.csv", TEXT + "a,b,<b>b,b,b,b,b,b,b,b\n", "a.csv:2:5: zh has [<b>], en has []"},
      {"texts/a.csv", TEXT + "a,5% {0},{0} 5%,6% {0},5%{0},5{0},5{0},5{0},5{0},5{0}\n",
       "a.csv:2:17: tc lacks a number of en: 5"},
      // layouts
      {"layouts/level_1.json", "{\"buildings\":[\n{]}", "layouts/level_1.json:2:2: this is no JSON"},
      {"layouts/level_1.json", "{\"buildings\":5}", "layouts/level_1.json: a layout holds"},
      {"layouts/level_1.json", "{\"buildings\":[]}", "layouts/level_1.json: a board has one home"},
      {"tables/TowerUpLevel.csv", "ID,NeedItemType:NeedItemNum\n1,5:1\n", "no box of RewardBox.csv holds 5"},
      {"pending.txt", "Template\n", "pending.txt:1:1: needs a kind and a name"},
  };
  for (const auto& c : CASES) {
    SCOPED_TRACE(c.file + "\n" + c.text);
    const std::string problems = Pack({{c.file, c.text}});
    EXPECT_NE(problems.find(c.problem), problems.npos) << "expected " << c.problem << "\n" << problems;
  }
}

TEST(Tables, NobodyLeavesHisOwnKindBehind) {
  const auto pack = [](const std::string& left) {
    return Pack({{"tables/Skill.csv", "ID,Actor,Enemy\n5,SkillGw_09," + left + "\n"},
                 {"tables/Monster.csv", "ID,Skills\n1,5\n2,\n"}});
  };
  const std::string problem = "Monster.csv:2:3: what it leaves behind";
  EXPECT_NE(pack("1").find(problem), std::string::npos);
  EXPECT_EQ(pack("2").find(problem), std::string::npos);
}

// Util::GetLocalize("key") somewhere in the code needs that key in content/texts.
TEST(Tables, TextsThatTheCodeNamesExist) {
  std::set<std::string> keys;
  for (const auto& entry : fs::directory_iterator("content/texts")) {
    std::ifstream file(entry.path());
    for (std::string line; std::getline(file, line);) keys.insert(line.substr(0, line.find(',')));
  }
  ASSERT_FALSE(keys.empty()) << "start the tests in the project's own folder";
  const std::string call = "GetLocalize(\"";
  for (const auto& entry : fs::recursive_directory_iterator("src")) {
    if (!entry.is_regular_file()) continue;
    std::ifstream file(entry.path());
    for (std::string line; std::getline(file, line);)
      for (std::size_t at = 0; (at = line.find(call, at)) != line.npos;) {
        at += call.size();
        const std::string key = line.substr(at, line.find('"', at) - at);
        EXPECT_TRUE(keys.contains(key)) << entry.path() << ": there is no text " << key;
      }
  }
}

TEST(Tables, WhatIsPendingMayBeNamedUntilItIsThere) {
  const std::string bullet = "ID,Res\n7,bullet\n";
  EXPECT_EQ(Pack({{"tables/Bullet.csv", bullet}, {"pending.txt", "# shots\nTemplate bullet\n"}}), "");
  ExpectLog("pending.txt:1: there is a BulletCfg \"7\" now");
  EXPECT_EQ(Pack({{"tables/Bullet.csv", bullet}, {"pending.txt", "BulletCfg 7\nTemplate bullet\n"}}), "");
}
}  // namespace
