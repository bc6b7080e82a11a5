#pragma once
#include <optional>
#include <string>

#include "engine/Download.h"
#include "engine/Task.h"

namespace Korvo {
// A request on its way to the service, which takes too long for a frame.
struct KVRWebRequest {
  std::string url;  // empty if there is no service
  std::string bytes, bundle_id, authorities;
  int patience = 8;  // seconds
};

// As it travels: compressed if it is long, then scrambled, then signed. `nid` is another one each time.
Download::Message Seal(const KVRWebRequest& request, const std::string& nid);

struct KVRWebAnswer {
  static constexpr int OK = 200, EMPTY = 2001, UNREACHED = 4000;

  int code = UNREACHED;  // or another status of HTTP
  std::string error = {};
  std::optional<std::string> bytes = {};  // if it is OK or EMPTY
};

// Waits for the answer as long as the request says.
Task<KVRWebAnswer> IEWebRequest(KVRWebRequest request);
}  // namespace Korvo
