#pragma once
#include "services/ranking/KVRWebRequest.h"
#include "services/ranking/KVRaninSDK.h"

namespace Korvo {
// All requests that wait for an answer.
class KVRWebRequestMgr final : public Singleton<KVRWebRequestMgr> {
 public:
  // What a callback is told.
  struct Result {
    bool isSucess = false;
    int code = 0;
    std::string message = {};
    KVRaninSDK::Rows list = {};
  };
  using Read = Result (*)(KVRWebAnswer answer);  // called beside the frame

  // Hosts are told in the order in which answers come, each in a frame of its own life.
  void Send(Life::Token host, KVRWebRequest request, Read read, KVRaninSDK::onFetchRankingCallback callback);
  bool IsWaiting() const { return _waiting.use_count() > 1; }

 private:
  Task<> Ask(std::shared_ptr<void> waiting, Life::Token host, KVRWebRequest request, Read read,
             KVRaninSDK::onFetchRankingCallback callback);

  Life _life;
  const std::shared_ptr<void> _waiting = std::make_shared<char>();  // each request has a share of it
};
}  // namespace Korvo
