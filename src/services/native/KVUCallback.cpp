/*
 * Hands each callback of the native side to whoever waits for it. A request queues behind others
 * of its code and is sent once it is first; the next callback of that code ends it, sends its
 * successor, and still reaches the listeners. Callbacks that come before Init are kept in order,
 * and Init replays them.
 */
#include "services/native/KVUCallback.h"

#include "services/native/Channel.h"
#include "services/native/Codes.h"

namespace Korvo {
KVCallbackHandle IsTrue(std::function<void(bool)> answer) {
  return [answer = std::move(answer)](const std::string& payload) {
    if (answer) answer(payload == TRUE_TEXT);
  };
}

KVUCallback::KVUCallback() {
  Channel::CallBack().Add(_life, [this](int code, const std::string& payload) { OnSdkCallback(code, payload); });
}

void KVUCallback::Init() {
  _isInit = true;
  // _isInit has to be true by now, or OnSdkCallback would store them again instead of passing them
  // on.
  for (const auto& [code, payload] : std::exchange(_early, {})) OnSdkCallback(code, payload);
}

void KVUCallback::AddListener(int code, KVCallbackHandle listener) {
  auto& list = _listeners[code];
  if (!list) list = std::make_shared<std::vector<KVCallbackHandle>>();
  list->push_back(std::move(listener));
}

void KVUCallback::AddOneListener(int code, KVCallbackHandle listener) {
  RemoveListener(code);
  AddListener(code, std::move(listener));
}

void KVUCallback::RemoveListener(int code) { _listeners.erase(code); }

void KVUCallback::Request(int code, std::string msg, KVCallbackHandle answer) {
  if (!Channel::Instance().hasNativeSide || !Channel::Side().HearsRequests()) {
    if (answer) answer({});
    return;
  }
  auto& waiting = _requests[code];
  waiting.push_back({++_number, std::move(msg), std::move(answer)});
  // With more than one waiting, a command of this code is already on its way, and Finish sends
  // this one in its turn.
  if (waiting.size() == 1) Send(code);
}

void KVUCallback::Send(int code) {
  const Waiting& first = _requests[code].front();
  Start(_life, GiveUp(code, first.number));
  Channel::Invoke(code, first.msg);
}

// A person may think for long, so only if others wait for their turn.
Task<> KVUCallback::GiveUp(int code, int number) {
  constexpr double PATIENCE = 60;
  co_await UnscaledSeconds(PATIENCE);
  const auto& waiting = _requests[code];
  const auto isOpen = [&waiting, number] { return !waiting.empty() && waiting.front().number == number; };
  // Ends when the request was answered, or when a second one queues behind it, even long after the
  // minute.
  co_await Until([&] { return !isOpen() || waiting.size() > 1; });
  if (!isOpen()) co_return;
  if (const KVCallbackHandle answer = Finish(code)) answer({});
}

// The first one is over; the next goes out.
KVCallbackHandle KVUCallback::Finish(int code) {
  auto& waiting = _requests[code];
  // Taken out before pop_front destroys its entry. The caller runs it last, so a request made from
  // inside the answer finds the queue in order.
  KVCallbackHandle answer = std::move(waiting.front().answer);
  waiting.pop_front();
  if (!waiting.empty()) Send(code);
  return answer;
}

void KVUCallback::OnSdkCallback(int code, const std::string& payload) {
  if (!_isInit) {
    _early.emplace_back(code, payload);
    return;
  }
  if (const auto waiting = _requests.find(code); waiting != _requests.end() && !waiting->second.empty())
    if (const KVCallbackHandle answer = Finish(code)) answer(payload);
  const auto found = _listeners.find(code);
  if (found == _listeners.end()) return;
  const auto list = found->second;  // outlives its removal
  for (std::size_t i = 0; i < list->size(); ++i) {
    // A copy, because a listener that adds another may make the vector move its elements while
    // this one runs.
    const KVCallbackHandle listener = (*list)[i];
    listener(payload);
  }
}
}  // namespace Korvo
