#include "services/core/KVLog.h"

#include "engine/Log.h"
#include "services/core/KorvoSDK.h"
#include "services/native/Codes.h"

namespace Korvo {
void KVLog::Log_Tavrix(std::string_view text) {
  if (KorvoSDK::IsTrue(KorvoSDK::Invoke(CODE_DEBUG))) Log::Info("Tavrix: {0}", text);
}
}  // namespace Korvo
