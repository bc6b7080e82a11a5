#pragma once
#include "services/base/Table.h"

namespace Korvo {
// The strategy's rules about events: what is told to whom, or noted of the player, whenever an event has what a rule
// wants. A rule works at every event ("no"), once a day ("day") or once for each player ("once").
class KVOPSEvent {
 public:
  static void TrackEvent(const Table& event);
};
}  // namespace Korvo
