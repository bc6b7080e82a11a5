#include "services/native/KVUCallback.h"

#include "engine/Time.h"
#include "services/native/Channel.h"

namespace Korvo {
KVUCallback::KVUCallback() {
  Channel::CallBack().Add(_life, [this](int code, const std::string& payload) { OnSdkCallback(code, payload); });
}

void KVUCallback::Init() {
  _isInit = true;
  for (const auto& [code, payload] : std::exchange(_early, {})) OnSdkCallback(code, payload);
}

void KVUCallback::AddListener(int code, Handle listener) {
  auto& list = _listeners[code];
  if (!list) list = std::make_shared<std::vector<Handle>>();
  list->push_back(std::move(listener));
}

void KVUCallback::AddOneListener(int code, Handle listener) {
  RemoveListener(code);
  AddListener(code, std::move(listener));
}

void KVUCallback::RemoveListener(int code) { _listeners.erase(code); }

void KVUCallback::Request(int code, std::string msg, Handle answer, int callback) {
  constexpr double PATIENCE = 60;
  auto& waiting = _requests[callback ? callback : code];
  if (!waiting.empty() && waiting.front().sentAt + PATIENCE < GameTime::UnscaledNow()) waiting.clear();
  waiting.push_back({code, std::move(msg), std::move(answer)});
  if (waiting.size() == 1) Send(waiting.front());
}

void KVUCallback::Send(Waiting& request) {
  request.sentAt = GameTime::UnscaledNow();
  Channel::Invoke(request.code, request.msg);
}

void KVUCallback::Answer(int code, const std::string& payload) {
  const auto found = _requests.find(code);
  if (found == _requests.end() || found->second.empty()) return;
  auto& waiting = found->second;
  if (const Handle answer = waiting.front().answer) answer(payload);  // and may ask for more, which waits
  waiting.pop_front();
  if (!waiting.empty()) Send(waiting.front());
}

void KVUCallback::OnSdkCallback(int code, const std::string& payload) {
  if (!_isInit) {
    _early.emplace_back(code, payload);
    return;
  }
  Answer(code, payload);
  const auto found = _listeners.find(code);
  if (found == _listeners.end()) return;
  const auto list = found->second;  // outlives its removal
  for (std::size_t i = 0; i < list->size(); ++i) {
    const Handle listener = (*list)[i];
    listener(payload);
  }
}
}  // namespace Korvo
