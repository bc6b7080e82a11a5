#pragma once
#include "engine/Singleton.h"
#include "services/strategy/Model.h"

namespace Korvo {
// Notifications that the device shows while the game is away. What they say, to whom and when stands in the strategy's
// notifications: those with AUTO are set anew whenever he comes, so that they count from then on, others when the game
// sends them. One of a group at a time.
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
  void _sendID(const std::string& ID, std::int64_t startSeconds = 0, std::int64_t intervalSeconds = 0);
  void cancelNodeByGroup(const std::string& node);
  void cancelGroup(const std::string& group);
  void cancelID(int ID);
  void cancelAll();
  void ActionAuto();

  std::string PushClickNode();                           // of the one that opened the game
  std::function<void(const std::string& node)> clicked;  // one was tapped while the game ran

  void SetLanguage(const std::string& language);  // "de-DE", if the player reads another one than his device speaks
  std::string GetLanguage() const;                // "de", or one of the strategy's own names: cn, tc, jp
  OrderedMap<std::string, std::string> GetPushListInfo(const KVOPSPushModel& push) const;

  static std::int64_t GetStartSeconds(const KVOPSPushModel& push);     // 0: never
  static std::int64_t GetIntervalSeconds(const KVOPSPushModel& push);  // 0: once

 private:
  void Schedule(const KVOPSPushModel& push, std::int64_t start, std::int64_t interval);
  std::string _openId, _language;
  bool _isInit = false, _isRefused = false;
};
}  // namespace Korvo
