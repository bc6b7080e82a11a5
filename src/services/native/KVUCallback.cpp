#include "services/native/KVUCallback.h"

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

void KVUCallback::OnSdkCallback(int code, const std::string& payload) {
  if (!_isInit) {
    _early.emplace_back(code, payload);
    return;
  }
  const auto found = _listeners.find(code);
  if (found == _listeners.end()) return;
  const auto list = found->second;  // outlives its removal
  for (std::size_t i = 0; i < list->size(); ++i) {
    const Handle listener = (*list)[i];
    listener(payload);
  }
}
}  // namespace Korvo
