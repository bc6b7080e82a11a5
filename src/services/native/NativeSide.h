#pragma once
#include <string>

namespace Korvo {
// The device below the game, with its store, its ads and its accounts. Each system the game runs on has one.
class NativeSide {
 public:
  virtual ~NativeSide() = default;

  // Does what a number of Codes.h asks for and answers at once; nothing, if there is nothing to say. It never calls
  // back from in here: what takes time goes to KorvoSDK::PlatformCallBack in a later frame.
  virtual std::string Invoke(int code, const std::string& msg, const std::string& msg2) = 0;
  virtual void OnFrame() {}
  virtual bool HearsRequests() const { return true; }  // of KVUCallback; if not, nobody waits for an answer
};
NativeSide& TheNativeSide();  // of the system this build is for
}  // namespace Korvo
