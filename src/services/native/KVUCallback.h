#pragma once
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/Life.h"
#include "engine/Singleton.h"

namespace Korvo {
// Who waits for which callback of the native side.
//
// - Listeners of a code run in the order they were added, one that is added meanwhile included.
// - Whoever waits for one answer calls RemoveListener when it comes. The others in that round still hear it.
// - What was said before Init is kept until then.
class KVUCallback final : public Singleton<KVUCallback> {
 public:
  using Handle = std::function<void(const std::string& payload)>;

  KVUCallback();
  void Init();
  void AddListener(int code, Handle listener);
  void AddOneListener(int code, Handle listener);  // in place of all others
  void RemoveListener(int code);                   // all of them

  // Sends a command whose answer comes later, under its own number or `callback`, to this listener alone. Commands of
  // one number wait for each other, so that nobody hears the answer of somebody else; for a minute at most.
  void Request(int code, std::string msg, Handle answer, int callback = 0);

 private:
  struct Waiting {
    int code;
    std::string msg;
    Handle answer;
    double sentAt = 0;
  };
  void Send(Waiting& request);
  void Answer(int code, const std::string& payload);
  void OnSdkCallback(int code, const std::string& payload);

  Life _life;
  std::map<int, std::shared_ptr<std::vector<Handle>>> _listeners;
  std::vector<std::pair<int, std::string>> _early;
  std::map<int, std::deque<Waiting>> _requests;  // the first of each is on its way
  bool _isInit = false;
};
}  // namespace Korvo
