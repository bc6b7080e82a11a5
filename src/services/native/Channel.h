#pragma once
#include "engine/Event.h"
#include "engine/Singleton.h"
#include "services/native/NativeSide.h"

namespace Korvo {
struct CloudSaveItem {
  std::string KEY, VALUE;
};

// The one way to the device below and back: numbered commands go out (Codes.h), numbered callbacks come in. Of the
// services, this room knows no other.
class Channel final : public Singleton<Channel> {
 public:
  static std::string Invoke(int code, const std::string& msg = {}, const std::string& msg2 = {});
  static bool Ask(int code, const std::string& msg = {});  // whether the answer is TRUE_TEXT

  static void PlatformCallBack(const std::string& msg);          // "1284,success", from the native side
  static Signal<int, const std::string&>& CallBack();            // every callback, whatever its code
  static void Raise(int code, const std::string& payload = {});  // one of the services' own

  // Who answers: the device of this system, or the app that the game runs in (actions/MiniGames.h).
  static NativeSide& Side() { return Instance().app ? *Instance().app : TheNativeSide(); }
  std::unique_ptr<NativeSide> app;

  // Tests may play without a device: no command leaves then, and some operations have answers of their own.
  bool hasNativeSide = true;
  std::vector<CloudSaveItem> m_UserDataList;  // who plays then: fields of his profile, {"u_lv_max", "12"}

 private:
  Signal<int, const std::string&> _callBack;
};
}  // namespace Korvo
