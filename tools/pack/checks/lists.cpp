/*
 * Holds two rules against the rows of the config tables: lists that belong together must be
 * equally long, and some fields must not be empty. Both rules are plain data, PARALLEL and NEEDED,
 * so a new table or field usually takes just another entry there. ForEachRow finds the table and
 * its fields by name through the type descriptions of the config, and CheckLists passes it one
 * check for each rule. Because names are resolved only at run time, a wrong table name shows when
 * the check runs and not when it is compiled.
 */
#include "config/ConfigLoader.h"
#include "pack/checks/checks.h"

namespace {
// The second member holds several field names with commas between them, which ForEachRow splits.
// In PARALLEL the first name is the one the others are measured by, so their order decides what a
// report says.
struct Fields {
  std::string_view table, fields;
};

// Lists that belong together entry by entry.
constexpr Fields PARALLEL[] = {
    {"ActivityGift", "UnlockType,UnlockValue"},
    {"BaseUpgrade", "Attr,Value"},
    {"BaseUpgrade", "CostID,CostNum"},
    {"Buff", "AttrTypes,AttrValues"},
    {"Buff", "TriggerCondition,Conditions"},
    {"DragonLevel", "SegmentGroup_1,SegmentAdd_1,SegmentReward_1,SegmentBox_1"},
    {"DragonLevel", "SegmentGroup_2,SegmentAdd_2,SegmentReward_2,SegmentBox_2"},
    {"Goods", "GoodsType,GoodsNum"},
    {"Goods", "ExtraType,ExtraNum"},
    {"Goods", "BuyType,BuyID,BuyNum,BuyTimes,AddExp"},
    {"Goods", "GainType,GainValue"},
    {"Monster", "AttrTypes,AttrValues"},
    {"PropPrice", "Discount,DiscountWeight"},
    {"RandBuff", "ConditionType,Condition,ConditionNum"},
    {"RandBuilding", "IDs,Weights"},
    {"RankingReward", "RewardId,RewardNum"},
    {"RewardBox", "Ids,probability,rewardnum"},
    {"RewardBox", "ExtraType,ExtraNum"},
    {"Role", "BaseAttrType,BaseAttrValue"},
    {"RoleUpLevel", "BaseAttrType,BaseAttrValue"},
    {"RoleUpLevel", "CostType,CostValue"},
    {"SevenDaySign", "PropType,PropNum"},
    {"Skill", "AttrTypes,AttrValues"},
    {"Skill", "BuffTrigger,BuffTarget"},
    {"Talent", "AttriType,AttriValue"},
    {"Talent", "CostType,CostValue"},
    {"TowerInfo", "AttrTypes,AttrValues"},
    {"TowerMerge", "MergeAttributeType,MergeAttributePower"},
    {"TowerUpLevel", "AttributeType,AttributeParameter"},
    {"TowerUpLevel", "NeedItemType,NeedItemNum"},
    {"Wave", "SettleType,SettleValue"},
    {"Wave", "FirstRewardType,FirstRewardNum"},
};

// What no row can do without.
constexpr Fields NEEDED[] = {
    {"Activity", "Name,Icon,Window"},
    {"ActivityGift", "Type"},
    {"BaseUpgrade", "Attr,CostID"},
    {"Buff", "Actor"},
    {"Building", "BuildingType,Res"},
    {"Bullet", "Res"},
    {"DragonLevel", "Map,MapBg,Music,SegmentGroup_1,UpgradeExp,WinReward"},
    {"Exchange", "FromType,FromValue,ToType,ToValue"},
    {"GetWay", "PropID,Desc"},
    {"Goods", "ShopType"},
    {"Guide", "Group"},
    {"GuideTrigger", "Type"},
    {"Head", "Name,Sprite,Atlas,UnlockID"},
    {"HeadFrame", "Name,Sprite,Atlas,UnlockID"},
    {"Iap", "usdPrice"},
    {"Level", "WaveID,Icon,IconOverview,MapBg,Difficulty,Map,Music,Name,TowerNum,TowerRandPool"},
    {"LimitGain", "Buff,Duration,AdID"},
    {"Monster", "Res,Type"},
    {"MonsterInfo", "Icon,IconRound,Quality,Name,Desc,Type"},
    {"Passport", "Name,Desc,Icon,Banner,ConditionType,IAP,Duration,RefreshType"},
    {"PassportItem", "Type,RewardFree"},
    {"Prop", "Icon,Atlas,Name,Desc"},
    {"PropPrice", "ItemID,GoodsNum,BuyType,Price,Discount"},
    {"Quality", "FrameQuality,RhombusQuality,SquareQuality,QualityColor,QualityDesc"},
    {"RandBuilding", "IDs"},
    {"RankingReward", "Min,Max,RewardId"},
    {"RewardBox", "Ids"},
    {"RewardedVideo", "node"},
    {"Role", "Name,Desc,Res,Unlock,BaseAttrType,Speed,Skills,CircleHead,BustImg,Quality,Target"},
    {"RoleUpLevel", "Level,RoleId"},
    {"SevenDaySign", "Name,PropType"},
    {"ShopTab", "ShopType,TabTitle"},
    {"Skill", "Actor"},
    {"Talent", "TargetType,AttriType,CostType,Name,Icon"},
    {"TowerInfo", "Name,Description,IconQuality"},
    {"TowerMerge", "Type,Level"},
    {"TowerUpLevel", "Level,TowerInfoId,NeedItemType"},
    {"WaveExp", "ChosseCostExp"},
};

// Throws for an unknown name, so that a typing error in PARALLEL or NEEDED stops the run instead
// of quietly dropping a check.
const TableBase& Table(std::string_view name) {
  for (const TableBase* table : ConfigLoader::Tables())
    if (table->Name() == name) return *table;
  throw std::logic_error(fmt::format("no table {}", name));
}

// A number counts as empty when it is 0, so a field belongs in NEEDED only if 0 is no proper value
// for it: a Min of 0 in RankingReward is reported as missing.
bool IsEmpty(const FieldRef& field) {
  switch (field.type->kind) {
    case Type::Text: return field.As<std::string>().empty();
    case Type::List: return field.type->count(field.value) == 0;
    case Type::Double: return field.As<double>() == 0;
    // All other kinds are read as int. A new kind with another layout needs its own case before
    // this one.
    default: return field.As<int>() == 0;
  }
}

// Calls check(record, names, values) for every row of a table.
template <class F>
void ForEachRow(const Fields& what, F check) {
  // The rows are themselves described as a list: its item type is the record, and count and item
  // reach the single rows without knowing their C++ type.
  const FieldRef& rows = Table(what.table).Rows();
  const Type& record = *rows.type->itemType;
  const auto names = detail::SplitNames(what.fields);
  for (std::size_t row = 0; row < rows.type->count(rows.value); ++row) {
    void* value = rows.type->item(rows.value, row).value;
    // Built anew for each row, as a FieldRef points at the value inside that row. It keeps the
    // order of names, so names[i] and fields[i] belong together.
    std::vector<FieldRef> fields;
    for (std::string_view name : names) fields.push_back(FindField(record, value, name));
    // Four arguments: the type of the record, the address of the row, the names and the fields.
    // The first two are what Report needs to tell which row is meant.
    check(record, value, names, fields);
  }
}
}  // namespace

void CheckLists(const TableRows& rows) {
  for (const Fields& what : PARALLEL)
    ForEachRow(what, [&](const Type& type, void* record, const auto& names, const auto& fields) {
      for (std::size_t i = 1; i < fields.size(); ++i) {
        // Asks for the count without looking at the kind, so PARALLEL may name only lists. If
        // BuyType has 2 entries and BuyNum has 3, BuyNum is reported; lists that are all empty
        // agree and pass.
        const std::size_t expected = fields[0].type->count(fields[0].value),
                          count = fields[i].type->count(fields[i].value);
        if (count != expected)
          rows.Report(type, record, names[i],
                      fmt::format("{} has {} entries, {} has {}", names[i], count, names[0], expected));
      }
    });
  for (const Fields& what : NEEDED)
    ForEachRow(what, [&](const Type& type, void* record, const auto& names, const auto& fields) {
      // Goes on after a finding, so a row with several gaps gets a report for each of them.
      for (std::size_t i = 0; i < fields.size(); ++i)
        if (IsEmpty(fields[i])) rows.Report(type, record, names[i], fmt::format("{} is missing", names[i]));
    });
}
