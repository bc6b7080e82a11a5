#include "services/ranking/KVRWebRequestMgr.h"

#include <atomic>
#include <thread>

#include "services/base/KVLog.h"

namespace Korvo {
static std::atomic<int> answers = 0;  // so far

struct KVRWebRequestMgr::Request {
  Life::Token host;
  KVRaninSDK::onFetchRankingCallback callback;
  Result result = {};
  std::atomic<int> place = 0;  // among all answers; 0 until there is one
  std::jthread thread = {};    // the last member, so that it ends before the others go
};

KVRWebRequestMgr::KVRWebRequestMgr() { Start(_life, TellHosts()); }
KVRWebRequestMgr::~KVRWebRequestMgr() = default;
void KVRWebRequestMgr::HangUp() { _requests.clear(); }

void KVRWebRequestMgr::Send(Life::Token host, KVRWebRequest request, Read read,
                            KVRaninSDK::onFetchRankingCallback callback) {
  if (!host.Alive()) return;
  Request& sent = *_requests.emplace_back(new Request{host, std::move(callback)});
  const auto finish = [&sent, read](KVRWebAnswer answer) {
    sent.result = read(std::move(answer));
    sent.place = ++answers;
  };
  if (request.url.empty()) return finish({.error = "there is no service"});
  sent.thread = std::jthread(
      [finish, request = std::move(request)](const std::stop_token& stop) { finish(IEWebRequest(request, stop)); });
}

static Task<> Tell(KVRaninSDK::onFetchRankingCallback callback, KVRWebRequestMgr::Result result) {
  callback(result.isSucess, result.code, result.message, std::move(result.list));
  co_return;
}

Task<> KVRWebRequestMgr::TellHosts() {
  const auto isWaiting = [](const std::unique_ptr<Request>& request) { return request->place == 0; };
  while (true) {
    co_await Until([&] { return !std::all_of(_requests.begin(), _requests.end(), isWaiting); });
    const auto first = std::stable_partition(_requests.begin(), _requests.end(), isWaiting);
    std::vector<std::unique_ptr<Request>> answered(std::move_iterator(first), std::move_iterator(_requests.end()));
    _requests.erase(first, _requests.end());
    std::sort(answered.begin(), answered.end(), [](auto& a, auto& b) { return a->place < b->place; });
    for (const auto& request : answered) {
      KVLog::Log_Ranking(request->result.code, " ", request->result.message);
      // Each in a task of its own: whatever goes wrong there is for the log, and nobody is told twice.
      if (request->host.Alive() && request->callback)
        Start(request->host, Tell(std::move(request->callback), std::move(request->result)));
    }
  }
}
}  // namespace Korvo
