#include "services/native/Channel.h"

#include "services/native/Codes.h"

namespace Korvo {
// Where there is no device there is always an ad.
static std::string WithoutDevice(int code) {
  switch (code) {
    case CODE_HAS_INTERSTITIAL:
    case CODE_HAS_VIDEO:
    case CODE_HAS_NATIVE: return TRUE_TEXT;
    case CODE_VIDEO_ECPM:
    case CODE_INTERSTITIAL_ECPM: return "0.018";
    default: return {};
  }
}

std::string Channel::Invoke(int code, const std::string& msg, const std::string& msg2) {
  return Instance().hasNativeSide ? Side().Invoke(code, msg, msg2) : WithoutDevice(code);
}
bool Channel::Ask(int code, const std::string& msg) { return Invoke(code, msg) == TRUE_TEXT; }

void Channel::PlatformCallBack(const std::string& msg) {
  const std::size_t comma = msg.find(',');
  int code = 0;
  if (comma == msg.npos || !ParseInt(std::string_view(msg).substr(0, comma), code))
    return Log::Error("the native side said something without a code");
  Raise(code, msg.substr(comma + 1));
}

Signal<int, const std::string&>& Channel::CallBack() { return Instance()._callBack; }
void Channel::Raise(int code, const std::string& payload) { CallBack()(code, payload); }
}  // namespace Korvo
