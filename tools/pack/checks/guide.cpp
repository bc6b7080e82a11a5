#include "config/Progress.h"
#include "engine/Template.h"
#include "pack/checks/checks.h"

namespace {
std::string_view KindOf(EGuideTriggerType type) {
  switch (type) {
    case EGuideTriggerType::Wave: return "WaveCfg";
    case EGuideTriggerType::CreateMonster:
    case EGuideTriggerType::MonsterHpChange: return "MonsterCfg";
    case EGuideTriggerType::TowerCanUp: return "TowerInfoCfg";
    case EGuideTriggerType::FunctionUnlock: return "UnLockCfg";
    case EGuideTriggerType::LevelPassed:
    case EGuideTriggerType::BattleState: return "LevelCfg";
    default: return "";
  }
}
}  // namespace

void CheckGuide(const TableRows& rows) {
  std::set<int> groups;
  for (const GuideCfg& step : GuideConfig::GetList()) {
    const bool isWindow = !step.UIName.empty() && step.UIName != "BattleRoot";  // what stands on the board comes later
    if (step.GuideType == EGuideType::Talk && step.Talk.empty()) rows.Report(step, "Talk", "Talk is missing");
    if (step.GuideType == EGuideType::Move && (step.ClickPath.empty() || step.MovePath.empty()))
      rows.Report(step, "MovePath", "a move leads from ClickPath to MovePath");
    if (isWindow) rows.Refer(step, "UIName", "Template", step.UIName);
    const Object* window = isWindow ? FindPrototype(step.UIName) : nullptr;
    for (const std::string& path : step.ClickPath)
      if (window && !window->Find(path)) rows.Report(step, "ClickPath", fmt::format("{} has no {}", step.UIName, path));
    for (const auto* pair : {&step.DescPos, &step.ClickSize})
      if (!pair->empty() && pair->size() != 2)
        rows.Report(step, pair == &step.DescPos ? "DescPos" : "ClickSize", "two numbers");
    if (groups.insert(step.Group).second && !step.TriggerId)
      rows.Report(step, "TriggerId", "the first step of a group names what starts it");
  }
  for (const GuideTriggerCfg& trigger : GuideTriggerConfig::GetList())
    if (const std::string_view kind = KindOf(trigger.Type); !kind.empty()) {
      if (trigger.Parameter.empty())
        rows.Report(trigger, "Parameter", "Parameter is missing");
      else if (trigger.Parameter[0])
        rows.Refer(trigger, "Parameter", kind, fmt::to_string(trigger.Parameter[0]));
    }
}
