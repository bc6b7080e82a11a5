#include "battle/core/classes.h"
#include "config/ConfigLoader.h"
#include "config/ConstValue.h"
#include "config/Towers.h"
#include "pack/checks/checks.h"
#include "player/TimesModule.h"

namespace {
// Rows that the code names by their number.
struct Known {
  std::string_view table;
  std::vector<int> ids;
};
const Known KNOWN[] = {
    {"Activity", {1, 2, 3, 4, 5, 6, 7}},
    {"Buff", {40101, 40102, 40103, 40104, 40105, 1030102, 1030204, 1030602, 3020102, 4010101, 5010101, 6010110}},
    {"Building", {20101, 30101, 40101, 50101}},
    {"Challenge", {1}},
    {"GetWay", {1003}},
    {"Head", {0}},
    {"HeadFrame", {0}},
    {"Level", {1}},
    {"Prop", {1, 2, 7, 10, 11, 13, 101, 102, 103, 104, 105}},
    {"Quality", {0}},
    {"RandBuilding", {10103, 200101}},
    {"RewardBox", {20101}},
    {"Times", {10002, 24002, 24003, 24006, 50001, 50002}},
    {"TowerInfo", {TRAP, 20101}},
    {"UnLock", {124, 201, 301, 401, 501, 601, 701, 801, 901}},
};
}  // namespace

void CheckCode(Packer& packer, const TableRows& rows) {
  for (const BuffEntry& buff : BuffClasses()) packer.Define("Buff", buff.name);
  for (const SkillEntry& skill : SkillClasses()) packer.Define("Skill", skill.name);
  packer.Define("Event", "MainTab");  // the one that ways to a prop may raise, see BagModule
  for (const ConstCfg& row : ConstConfig::GetList())
    if (!ConstValue::Set(row)) rows.Report(row, "key", fmt::format("there is no constant {} that this fits", row.key));

  const std::pair<std::string_view, int> CONSTANTS[] = {
      {"Building", ConstValue::BattleDefaultBuilding}, {"Building", ConstValue::BattleDefaultRoad},
      {"Times", ConstValue::BattleRefreshTimes},       {"Times", ConstValue::DiamondRecoverTimesID},
      {"Times", ConstValue::PatrolRewardTimesID},      {"Times", ConstValue::FreeRenameTimesId},
      {"RandBuilding", ConstValue::AdLineId},          {"RewardBox", ConstValue::GuaranteeBoxId},
      {"RewardedVideo", ConstValue::RecoverAdId},      {"Prop", ConstValue::RenameCost.first},
      {"Buff", ConstValue::MonsterCrazyBuff.second},
  };
  const auto refer = [&](std::string_view table, int id) {
    for (const TableBase* t : ConfigLoader::Tables())
      if (t->Name() == table && t->Rows().type->count(t->Rows().value))
        packer.Refer(fmt::format("{}Cfg", table), fmt::to_string(id), {fmt::format("tables/{}.csv", table)});
  };
  for (const auto& [table, ids] : KNOWN)
    for (int id : ids) refer(table, id);
  for (const auto& [table, id] : CONSTANTS) refer(table, id);
  for (const EnumMember& ad : EnumMembers<EAd>()) refer("RewardedVideo", ad.value);
  for (const EnumMember& counter : EnumMembers<TimesModule::ECounter>()) refer("Times", counter.value);
  for (const EnumMember& audio : EnumMembers<EAudio>()) refer("Audio", audio.value);
  if (!ConstConfig::GetList().empty() &&
      (ConstValue::BattleDecRoadWeight.empty() || ConstValue::RecommendTowerWeight.empty() ||
       !ConstValue::RecommendGuaranteeTimes || !ConstValue::BossHpLevelFactor))
    packer.Report({"tables/Const.csv"},
                  "BattleDecRoadWeight, RecommendTowerWeight, RecommendGuaranteeTimes and BossHpLevelFactor have no "
                  "value of their own");
}
