#pragma once
#include "engine/Singleton.h"
#include "services/base/Table.h"

namespace Korvo {
// What those who sent the player want to hear: which ads may be traced, what they are worth in his country, and, if he
// came through a network that pays for it, how long he plays.
class KVOAdjustMgr {
 public:
  static void InitAdjustMopubEvent();
  static void InitAdjustFixedEvent();
};

class MistplayTimeTrackingAdjust final : public Singleton<MistplayTimeTrackingAdjust> {
 public:
  void Init();
  void OnFrame();  // once a frame
  void OnPause() { _isActive = false; }

 private:
  void SendPlaytimeEvent();
  std::string _session;
  bool _isActive = true, _isAttributed = false;
  double _seconds = 0, _nextReport = 300, _lastTouch = 0;
};
}  // namespace Korvo
