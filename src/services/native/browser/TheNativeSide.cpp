#include <emscripten.h>

#include "services/native/Codes.h"
#include "services/native/NativeSide.h"
#include "services/native/StandIn.h"

extern "C" {
void BeginPhone();
bool HasVibrator();
void Vibrate(const char* pattern);
bool IsDark();
bool IsTablet();
double Notch();  // in pixels of the screen, as the next one
double ScreenHeight();
double Density();
bool Share(const char* what);  // false if this browser shares nothing

EMSCRIPTEN_KEEPALIVE void OnInterruption(bool isOn) {
  Korvo::StandIn::Instance().Tell(isOn ? Korvo::CODE_INTERRUPTED : Korvo::CODE_INTERRUPTION_OVER);
}
EMSCRIPTEN_KEEPALIVE void OnShared(bool isDone) {
  Korvo::StandIn::Instance().Tell(Korvo::CODE_SHARE, isDone ? Korvo::TRUE_TEXT : Korvo::FALSE_TEXT);
}
}

namespace Korvo {
namespace {
// A phone, as far as a page knows it. Ads, the store and all else are answered as where there is none.
class Phone final : public Singleton<Phone>, public NativeSide {
 public:
  std::string Invoke(int code, const std::string& msg, const std::string& msg2) override {
    const auto flag = [](bool isTrue) { return isTrue ? TRUE_TEXT : FALSE_TEXT; };
    switch (code) {
      case CODE_INIT: BeginPhone(); break;
      case CODE_HAS_VIBRATOR: return flag(HasVibrator());
      case CODE_VIBRATE:
      case CODE_VIBRATOR: Vibrate(msg == "1" ? "0-255-10" : msg == "2" ? "0-255-20" : "0-255-40"); return {};
      case CODE_VIBRATE_PLAIN: Vibrate(("0-255-" + msg).c_str()); return {};
      case CODE_VIBRATE_PATTERN: Vibrate(msg.c_str()); return {};
      case CODE_DARK_MODE: return flag(IsDark());
      case CODE_TABLET: return flag(IsTablet());
      case CODE_NOTCH:
      case CODE_STATUS_BAR: return fmt::format("{:.0f}", Notch());
      case CODE_SCREEN_HEIGHT: return fmt::format("{:.0f}", ScreenHeight());
      case CODE_DENSITY: return fmt::format("{}", Density());
      case CODE_SHARE:
        if (Share(msg.c_str())) return {};
        break;
    }
    return StandIn::Instance().Invoke(code, msg, msg2);
  }
  void OnFrame() override { StandIn::Instance().OnFrame(); }
};
}  // namespace

NativeSide& TheNativeSide() { return Phone::Instance(); }
}  // namespace Korvo
