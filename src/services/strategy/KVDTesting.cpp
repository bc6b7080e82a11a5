#include "services/strategy/KVDTesting.h"

#include "engine/Json.h"
#include "engine/Pack.h"
#include "services/base/KVLog.h"

namespace Korvo {
void KVDTesting::getLocalABLevel() {
  const std::string_view text = GamePack().FindText(ASSET);
  if (text.empty()) return;
  all = FromJson<ABLevels>(text);
  if (!all) KVLog::Log_Error(ASSET, " is damaged");
}
}  // namespace Korvo
