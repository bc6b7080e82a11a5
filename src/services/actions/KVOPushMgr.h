#pragma once
#include "engine/Singleton.h"
#include "services/strategy/Model.h"

namespace Korvo {
// Notifications that the device shows while the game is away. What they say, to whom and when stands in the strategy's
// notifications: those with AUTO are set anew at each start, others when the game sends them. One of a group at a time.
//
// REPEATING is when one comes first: seconds, day:20-0, days:3-18-0 (in three days at six in the evening), week:6-10,
// date:2027-12-24 18:00:00. With LOOP it comes again in the same rhythm.
class KVOPushMgr final : public Singleton<KVOPushMgr> {
 public:
  static constexpr const char* ON = "yes";

  void Init();
  void CheckPermission(std::function<void(bool)> answer);
  void RequestPermission(std::function<void(const std::string&)> answer);

  void send(const std::string& node, std::int64_t startSeconds = 0, std::int64_t intervalSeconds = 0);
  void cancelNodeByGroup(const std::string& node);
  void cancelAll();
  void ActionAuto();

  std::string PushClickNode();                           // of the one that opened the game
  std::function<void(const std::string& node)> clicked;  // one was tapped while the game ran

  static OrderedMap<std::string, std::string> GetPushListInfo(const KVOPSPushModel& push);  // in the device's language
  static std::int64_t GetStartSeconds(const KVOPSPushModel& push);                          // 0: never
  static std::int64_t GetIntervalSeconds(const KVOPSPushModel& push);                       // 0: once

 private:
  void Schedule(const KVOPSPushModel& push, std::int64_t start, std::int64_t interval);
  void CancelGroup(const std::string& group);
  void CancelID(int ID);
  std::string _openId;
};
}  // namespace Korvo
