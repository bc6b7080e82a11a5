#pragma once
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

 private:
  void OnSdkCallback(int code, const std::string& payload);

  Life _life;
  std::map<int, std::shared_ptr<std::vector<Handle>>> _listeners;
  std::vector<std::pair<int, std::string>> _early;
  bool _isInit = false;
};
}  // namespace Korvo
