#pragma once
#include <functional>
#include <map>
#include <string>

#include "engine/Singleton.h"

namespace Korvo {
// Achievements. What the device did not confirm is kept in the profile and told again: an unlock when the game asks for
// it, steps with the next ones. An ID may name a count and a goal, "first_kills_1000".
class KVOPGSMgr final : public Singleton<KVOPGSMgr> {
 public:
  using Answer = std::function<void(bool)>;

  static bool IsSignIn();
  static void SignIn(Answer answer);
  static void ShowAchievements(Answer answer = {});  // signs in first if that is needed, and answers how that went
  static void Unlock(const std::string& id, Answer answer = {});
  static void Increment(const std::string& id, int steps, Answer answer = {});
  static void OmissionAchievement();  // one unlock that was not confirmed, each in its turn

  static void SetAchievementTotal(const std::string& count, int increment);
  static int GetAchievementTotal(const std::string& count);
  static int GetSetps(const std::string& id);   // what was counted since the last time
  static int GetGoal(const std::string& id);    // 0 if it names none
  static bool IsUnlock(const std::string& id);  // the goal is reached

 private:
  static void PayPending(const std::string& id, int steps);
  std::map<std::string, int> _underWay;  // steps that were sent and are not answered
};
}  // namespace Korvo
