#pragma once
#include "engine/Singleton.h"

namespace Korvo {
// Asks several sources for the time at once; the first that knows it counts.
class KVUTimeClient final : public Singleton<KVUTimeClient> {
 public:
  using Answer = std::function<void(const std::string& text)>;  // as KVUTime::ToText; nothing if nobody knew
  using Source = std::function<void(Answer answer)>;            // answers once

  void GetTime(Answer answer);  // nothing while it is being asked already

  // Nobody is asked until somebody connects the network, so tests and play scripts need none.
  std::vector<Source> sources;
  // Parted by commas: pages that answer the time, "https://...", and SNTP servers, "name" or "name:port", which are
  // asked one after the other.
  void Connect(std::string_view addresses);

  Life life;

 private:
  std::size_t _missing = 0;
};
}  // namespace Korvo
