#include "services/strategy/KVOPSLvList.h"

#include "services/base/KVLog.h"
#include "services/strategy/KVOPSCondition.h"
#include "services/strategy/KVOPStrategy.h"

namespace Korvo {
int KVOPSLvList::GetLvSuffix(int level) {
  const KVLog::Context context(Enum_Log::DynamicLevel);
  const std::string digit = std::to_string(level % 10);
  for (const KVOLvModel& row : KVOPStrategy::Instance().GetLvList()) {
    const auto digits = KVUtil::GetStringBySplit(row.LVSUFFIX, ',', row.LVSUFFIX.size() + 1);
    if (std::find(digits.begin(), digits.end(), digit) == digits.end()) continue;
    if (!KVOPSCondition::AnalyzingCondition(row.CONDITION)) continue;
    KVLog::Log_DynamicLevel(4, "level ", level, " has mode ", row.MODE);
    return KVUtil::ParseInt(row.MODE);
  }
  return 1;
}
}  // namespace Korvo
