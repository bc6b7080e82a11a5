#pragma once
#include "services/base/Table.h"

namespace Korvo {
// Who the player is, what he has done, and which advertisement brought him.
class Identity {
 public:
  static void UserPlayerId(const std::string& id);
  static void UserPlayerEmail(const std::string& address);
  static void UserTag(const std::string& tag);
  static void UAddTag(const std::string& tag);
  static void URemoveTag(const std::string& tag);
  static void UserPassState(int state);
  static void UserPassLevel(int steps);
  static void UserSkillLevel(int level);
  static void UserHasReached(int level);  // at least; the profile may be younger than his game
  static void UCustomAttr(const std::string& key, const std::string& value);
  static void GamePlaytimes();          // one more
  static void SetPlaytimes(int times);  // without a device only
  static int UserTimesIap();

  static std::string GetAdjustId();  // the player's id; asked for until there is one, then never again
  static std::string NewId();        // 36 letters that nobody else has
  static std::string GaAdjustGetAttribution(const std::string& key);  // "network", "campaign" ...
  static void GAAdjustEvent(const std::string& token);
  static void GAAdjustCustom(const std::string& token, Table event = {});
  static void GAAdjustTrackSubsessionStart();  // he plays; only iPhones want to hear that
  static void GAAdjustTrackSubsessionEnd();
};
}  // namespace Korvo
