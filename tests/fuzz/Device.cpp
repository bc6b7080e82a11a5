// What a device says: answers to questions, and callbacks, one a line.
#include <mutex>

#include "services/actions/KorvoSDK.h"
#include "services/events/KVDEvent.h"
#include "services/native/StandIn.h"

using namespace Korvo;

// One text serves twice, first whole as the answer to every question, then cut into lines as
// callbacks.
extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, std::size_t size) {
  const std::string text(reinterpret_cast<const char*>(data), size);
  static std::once_flag begun;
  // The fuzzer calls this function many times in one process, but Init must run a single time.
  std::call_once(begun, [] { KorvoSDK::Init({}); });
  auto& answers = StandIn::Instance().answers;
  for (const int code : {CODE_PLATFORM, CODE_LANGUAGE_CODE, CODE_MEMORY, CODE_ARCHIVE_ALL, CODE_ARCHIVE_GET_STATUS,
                         CODE_NOTCH, CODE_LEFT_TIME, CODE_MAX_AMOUNT, CODE_ATTRIBUTION})
    answers[code] = text;
  KorvoSDK::CAGetGameStorage();
  KorvoSDK::CAGetCloudStorageStatus();
  KorvoSDK::UTGetNotchHeight();
  KorvoSDK::ANTIGetLeftTime();
  KorvoSDK::ANTIGetMaxAmount();

  KorvoSDK::AAgentQuery([](const std::string&, int) {});
  KorvoSDK::AIHelpUnreadMessageLisetner([](int) {});
  KorvoSDK::CAMonitorCloudStorageStatus([](int) {});
  // A text of size bytes has at most size line breaks, so size + 1 pieces lose nothing: two bare
  // breaks give three empty lines.
  for (const std::string& line : KVUtil::GetStringBySplit(text, '\n', size + 1)) Channel::PlatformCallBack(line);
  KVDEvent::Instance().SendAllEvent();
  return 0;
}
