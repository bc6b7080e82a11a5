/*
 * Picks a mode by the last digit of a level: the first row of the level list that names this digit
 * and whose condition holds decides, and without one the answer is 1.
 */
#include "services/strategy/KVOPSLvList.h"

#include "services/base/KVLog.h"
#include "services/strategy/KVOPSCondition.h"
#include "services/strategy/KVOPStrategy.h"

namespace Korvo {
int KVOPSLvList::GetLvSuffix(int level) {
  const KVLog::Context context(Enum_Log::DynamicLevel);
  KVLog::Log_DynamicLevel(1, "how hard is level ", level, "?");
  const std::string digit = std::to_string(level % 10);
  int line = 1;  // of levels.csv, which begins with the names
  for (const KVOLvModel& row : KVOPStrategy::Instance().GetLvList()) {
    const KVLog::Context inRow(Enum_Log::DynamicLevel, KVUtil::Concat("row ", ++line, ": "));
    // A text of n characters has at most n + 1 pieces, so this limit never cuts the list short.
    const auto digits = KVUtil::GetStringBySplit(row.LVSUFFIX, ',', row.LVSUFFIX.size() + 1);
    if (std::find(digits.begin(), digits.end(), digit) == digits.end()) {
      KVLog::Log_DynamicLevel(KVLog::PLAIN, "level ", level, " does not end in ", row.LVSUFFIX);
      continue;
    }
    // Asked after the digit, so no condition is worked out for a row that could not decide anyway.
    if (!KVOPSCondition::AnalyzingCondition(row.CONDITION)) continue;
    KVLog::Log_DynamicLevel(4, "level ", level, " has mode ", row.MODE);
    return KVUtil::ParseInt(row.MODE);
  }
  KVLog::Log_DynamicLevel(4, "level ", level, " has mode 1, since no row is for it");
  return 1;
}
}  // namespace Korvo
