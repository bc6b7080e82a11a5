/*
 * Runs each request as a task of the manager's own life, reads the answer beside the frame and
 * then tells the host. A request thus outlasts its host, but the callback is dropped.
 */
#include "services/ranking/KVRWebRequestMgr.h"

#include "engine/BesideFrame.h"
#include "services/base/KVLog.h"

namespace Korvo {
void KVRWebRequestMgr::Send(Life::Token host, KVRWebRequest request, Read read,
                            KVRaninSDK::onFetchRankingCallback callback) {
  if (host.Alive()) Start(_life, Ask(_waiting, host, std::move(request), read, std::move(callback)));
}

// Parameters are taken by value so that they live in the task until it runs.
static Task<> Tell(KVRaninSDK::onFetchRankingCallback callback, KVRWebRequestMgr::Result result) {
  callback(result.isSucess, result.code, result.message, std::move(result.list));
  co_return;
}

// Holding waiting until the end keeps the use count above 1, which IsWaiting tests.
Task<> KVRWebRequestMgr::Ask([[maybe_unused]] std::shared_ptr<void> waiting, Life::Token host, KVRWebRequest request,
                             Read read, KVRaninSDK::onFetchRankingCallback callback) {
  KVRWebAnswer answer{.error = "there is no service"};
  if (!request.url.empty()) answer = co_await IEWebRequest(std::move(request));
  Result result =
      co_await BesideFrame([read, answer = std::move(answer)]() mutable { return read(std::move(answer)); });
  KVLog::Log_Ranking(result.code, " ", result.message);
  if (host.Alive() && callback) Start(host, Tell(std::move(callback), std::move(result)));
}
}  // namespace Korvo
