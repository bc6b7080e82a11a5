#pragma once
#include "services/ranking/KVRWebRequest.h"
#include "services/ranking/KVRaninSDK.h"

namespace Korvo {
// All requests that wait for an answer, each on a thread of its own.
class KVRWebRequestMgr final : public Singleton<KVRWebRequestMgr> {
 public:
  // What a callback is told.
  struct Result {
    bool isSucess = false;
    int code = 0;
    std::string message = {};
    KVRaninSDK::Rows list = {};
  };
  using Read = Result (*)(KVRWebAnswer answer);  // called on the request's thread

  KVRWebRequestMgr();
  ~KVRWebRequestMgr();

  // Hosts are told in the order in which answers come, each in a frame of its own life.
  void Send(Life::Token host, KVRWebRequest request, Read read, KVRaninSDK::onFetchRankingCallback callback);
  void HangUp();
  bool IsWaiting() const { return !_requests.empty(); }

 private:
  struct Request;
  Task<> TellHosts();

  Life _life;
  std::vector<std::unique_ptr<Request>> _requests;
};
}  // namespace Korvo
