#pragma once
#include "services/profile/ProfileRecord.h"
#include "services/strategy/Model.h"

namespace Korvo {
// Items belong to groups, and a group is open only at times. Its window opens when one of its items is chosen, lasts as
// long as that item says, and comes again after a rest. It is kept in the player's profile.
//
// Times may be written as: now, day:9-30 (each day at half past nine), days_from:2-8 (in two days at eight),
// week:1-8 (Monday), month:5-8, month:end, date:20270331-8, or as seconds since 1970.
class KVOPSLoopType {
 public:
  static constexpr const char* STARTED = "started";  // the tag of an item whose window has opened

  static void Init(const KVOPSItemModel& item);           // it was chosen
  static bool Reset(const KVOPSItemModel& item);          // whether the time since the last look has changed something
  static void Complete(const KVOPSItemModel& item);       // the player did what it asked for
  static std::string GetState(const std::string& group);  // "wait", "conduct", "end", "CD", or nothing

  static std::int64_t GetOPSInitTime(bool isLocalZone, const std::string& time);
  static std::int64_t GetOPSNextTime(bool isLocalZone, std::int64_t lastTime, const std::string& time);
  static bool IsTimeExpression(const std::string& time);
};
}  // namespace Korvo
