#pragma once
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/Singleton.h"
#include "engine/Task.h"

namespace Korvo {
using KVCallbackHandle = std::function<void(const std::string& payload)>;
KVCallbackHandle IsTrue(std::function<void(bool)> answer);  // for who wants to hear yes or no, or nothing

// Who waits for which callback of the native side.
//
// - Listeners of a code run in the order they were added, one that is added meanwhile included.
// - Whoever waits for one answer calls RemoveListener when it comes. The others in that round still hear it.
// - What was said before Init is kept until then.
class KVUCallback final : public Singleton<KVUCallback> {
 public:
  KVUCallback();
  void Init();
  void AddListener(int code, KVCallbackHandle listener);
  void AddOneListener(int code, KVCallbackHandle listener);  // in place of all others
  void RemoveListener(int code);                             // all of them

  // Sends a command whose answer comes later, under its own number, to this listener alone. Commands of one number wait
  // for each other, so that nobody hears the answer of somebody else. A device that says nothing for a minute while
  // others wait has said nothing: then, and at once if there is no device that hears requests, the answer is empty.
  void Request(int code, std::string msg, KVCallbackHandle answer);

 private:
  struct Waiting {
    int number;
    std::string msg;
    KVCallbackHandle answer;
  };
  void Send(int code);
  Task<> GiveUp(int code, int number);
  KVCallbackHandle Finish(int code);
  void OnSdkCallback(int code, const std::string& payload);

  Life _life;
  std::map<int, std::shared_ptr<std::vector<KVCallbackHandle>>> _listeners;
  std::vector<std::pair<int, std::string>> _early;
  std::map<int, std::deque<Waiting>> _requests;  // by code; the first of each is on its way
  int _number = 0;
  bool _isInit = false;
};
}  // namespace Korvo
