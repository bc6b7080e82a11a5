/*
 * Keeps unlocks and steps in the profile from the moment they are asked for until the device
 * confirms them, so that a refusal or a restart does not lose them. Unlock and Increment write to
 * the profile first, send a request, and settle the entry in its callback. Beside that, the
 * profile holds named counts, from which IDs such as "first_kills_1000" get their steps and their
 * goal.
 */
#include "services/actions/KVOPGSMgr.h"

#include "services/base/KVLog.h"
#include "services/native/Channel.h"
#include "services/native/Codes.h"
#include "services/native/KVUCallback.h"
#include "services/profile/KVDUserData.h"

namespace Korvo {
namespace {
KVDUserData& My() { return KVDUserData::GetInstance(); }
// The answer is optional, and calling an empty std::function would throw.
void Say(const KVOPGSMgr::Answer& answer, bool isDone) {
  if (answer) answer(isDone);
}
}  // namespace

bool KVOPGSMgr::IsSignIn() { return Channel::Ask(CODE_IS_SIGNED_IN); }
void KVOPGSMgr::SignIn(Answer answer) { KVUCallback::Instance().Request(CODE_SIGN_IN, {}, IsTrue(std::move(answer))); }
// The answer is about signing in, so it is not called if the player is signed in already.
void KVOPGSMgr::ShowAchievements(Answer answer) {
  if (IsSignIn()) return void(Channel::Invoke(CODE_ACHIEVEMENTS));
  SignIn([answer = std::move(answer)](bool isSignedIn) {
    Say(answer, isSignedIn);
    if (isSignedIn) Channel::Invoke(CODE_ACHIEVEMENTS);
  });
}

void KVOPGSMgr::Unlock(const std::string& id, Answer answer) {
  if (id.empty()) return Say(answer, false);
  auto& waiting = My().m_List_PGSUnlock;
  if (std::find(waiting.begin(), waiting.end(), id) == waiting.end()) {
    waiting.push_back(id);
    KVLog::Log_PGS(id, " waits until it is unlocked");
    My().SaveSoon();
  }
  KVUCallback::Instance().Request(CODE_UNLOCK, id, [id, answer = std::move(answer)](const std::string& payload) {
    const bool isDone = payload == TRUE_TEXT;
    // Nothing is erased if an earlier answer has settled this ID. Of two requests for the same ID,
    // the first may succeed and the second fail: then the second does not put it back.
    if (std::erase(My().m_List_PGSUnlock, id)) {
      if (!isDone) My().m_List_PGSUnlock.push_back(id);  // the others have their turn first
      KVLog::Log_PGS(id, isDone ? " is unlocked" : " is not unlocked yet");
      My().SaveSoon();
    }
    Say(answer, isDone);
  });
}
void KVOPGSMgr::OmissionAchievement() {
  // A copy, because the answer erases the entry that front() refers to.
  if (!My().m_List_PGSUnlock.empty()) Unlock(std::string(My().m_List_PGSUnlock.front()));
}

// Steps are owed until they are confirmed, so that a kill meanwhile loses none. Those on their way are not sent twice.
void KVOPGSMgr::Increment(const std::string& id, int steps, Answer answer) {
  if (id.empty() || steps < 1) return Say(answer, false);
  // Added in 64 bits, because a large debt plus new steps could overflow an int; the result is
  // capped at the largest int.
  const std::int64_t sum = std::int64_t{steps} + ValueOf(My().m_List_PGSIncrement, id);
  const int owed = static_cast<int>(std::min<std::int64_t>(sum, std::numeric_limits<int>::max()));
  SetKey(My().m_List_PGSIncrement, id, owed);
  My().SaveSoon();
  int& underWay = Instance()._underWay[id];
  // Sends what is owed and not yet on its way. Asked for 5 and then for 3 before an answer, it
  // sends 5 and 3, with 8 owed. If the 5 are confirmed and the 3 are not, 3 stay owed and none are
  // under way, so a further call for 1 sends 4.
  const int sent = owed - underWay;
  underWay = owed;
  KVLog::Log_PGS(id, " +", sent, sent > steps ? ", some of them from before" : "");
  KVUCallback::Instance().Request(CODE_INCREMENT, KVUtil::GetJsonByHashtable(Table{{"id", id}, {"steps", sent}}),
                                  [id, sent, answer = std::move(answer)](const std::string& payload) {
                                    // Whatever the answer is, these steps are no longer on their
                                    // way. If they were refused they stay owed, and the next call
                                    // takes them along.
                                    Instance()._underWay[id] -= sent;
                                    if (payload == TRUE_TEXT) PayPending(id, sent);
                                    My().SaveSoon();  // or a kill would count them twice
                                    Say(answer, payload == TRUE_TEXT);
                                  });
}
void KVOPGSMgr::PayPending(const std::string& id, int steps) {
  auto& owed = My().m_List_PGSIncrement;
  const auto found = FindKey(owed, id);
  if (found != owed.end() && (found->value -= steps) <= 0) owed.erase(found);
}

// ---- counts

void KVOPGSMgr::SetAchievementTotal(const std::string& count, int increment) {
  auto& totals = My().m_List_PGSTotalQuantity;
  SetKey(totals, count, ValueOf(totals, count) + increment);
  KVLog::Log_PGS(count, " +", increment, " = ", ValueOf(totals, count));
  My().SaveSoon();
}
int KVOPGSMgr::GetAchievementTotal(const std::string& count) { return ValueOf(My().m_List_PGSTotalQuantity, count); }

// Asking changes the state: what is returned counts as told. With "kills" at 120 and 100 told for
// this ID, it returns 20, and 0 if asked again. What was told is kept for each ID, so several
// goals can share one count.
int KVOPGSMgr::GetSetps(const std::string& id) {
  const auto parts = KVUtil::GetStringBySplit(id, '_', 3);
  if (parts.size() < 3) return 0;
  auto& told = My().m_List_PGSCurrentQuantity;
  const int total = GetAchievementTotal(parts[1]), before = ValueOf(told, id);
  if (total <= before) return 0;
  SetKey(told, id, total);
  return total - before;
}
int KVOPGSMgr::GetGoal(const std::string& id) {
  const auto parts = KVUtil::GetStringBySplit(id, '_', 3);
  return parts.size() < 3 ? 0 : KVUtil::ParseInt(parts[2]);
}
bool KVOPGSMgr::IsUnlock(const std::string& id) {
  const int goal = GetGoal(id);
  if (goal == 0) return false;
  // A goal other than 0 means that the ID has three parts, so index 1 exists.
  const int total = GetAchievementTotal(KVUtil::GetStringBySplit(id, '_', 3)[1]);
  if (total < goal) KVLog::Log_AutoEvent(KVLog::PLAIN, id, " is at ", total, " of ", goal);
  return total >= goal;
}
}  // namespace Korvo
