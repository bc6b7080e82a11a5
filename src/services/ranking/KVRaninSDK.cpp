/*
 * Checks the values of a call, packs them into a protobuf message and hands it to KVRWebRequestMgr
 * with a function that reads the answer. Init and Connect supply what requests are built from, and
 * setMonBehaviour the host, so all three come before the first call. Refusals reach the callback
 * before the call returns; other results come later through the manager.
 */
#include "services/ranking/KVRaninSDK.h"

#include <rankinglist.pb.h>

#include "services/ranking/KVRURLConfig.h"
#include "services/ranking/KVRWebRequestMgr.h"
#include "services/ranking/ReadRanking.h"

namespace Korvo {
using KVRURLConfig::TAction;
using Result = KVRWebRequestMgr::Result;

namespace {
constexpr int NO_BUNDLE = 201, NO_GEO = 203, NO_RANKING = 204, NO_USER = 205, NO_SCORES = 206;

// Missing bytes mean failure, so they are tested first: a 404 gives "FetchRanking error :404". An
// empty answer is a success without rows. Content that can't be read yields 204, the code also
// used for a missing ranking_id, so only the message tells them apart.
Result ReadFetch(KVRWebAnswer answer) {
  if (!answer.bytes) return {false, answer.code, fmt::format("FetchRanking error :{}{}", answer.error, answer.code)};
  if (answer.code == KVRWebAnswer::EMPTY) return {true, answer.code, "http sucess"};
  KVRaninSDK::Rows rows = ReadRanking(*answer.bytes);
  if (!rows) return {false, NO_RANKING, "the answer is no ranking"};
  return {true, answer.code, "FetchRanking sucess", std::move(rows)};
}

// The content isn't read; that bytes exist is enough for success. With code 200 the message stays
// empty, as error does.
Result ReadCommit(KVRWebAnswer answer) {
  return {answer.bytes.has_value(), answer.code, answer.code == KVRWebAnswer::EMPTY ? "http sucess" : answer.error};
}
}  // namespace

std::string KVRankingInfo::toString() const {
  return fmt::format("RankingInfo{{user_id='{}', scores=[{}], extends_info='{}'}}", user_id, fmt::join(scores, ", "),
                     extends_info);
}

void KVRaninSDK::Connect(const std::string& serviceRoot, const std::string& authorities,
                         const std::string& regionalRoot) {
  _serviceRoot = serviceRoot;
  _regionalRoot = regionalRoot;
  _authorities = authorities;
}
bool KVRaninSDK::IsWaiting() { return KVRWebRequestMgr::Instance().IsWaiting(); }

void KVRaninSDK::Init(const std::string& bundleId, const std::string& userId, const std::string& user_geo) {
  _bundleId = bundleId;
  _userId = userId;
  _userGeo = user_geo;
}

// The path is appended as it is, so the root has to end with a slash. Without a root the url stays
// empty, and the manager answers 4000 without sending. The values are copied, so a later Init or
// Connect doesn't alter requests under way.
KVRWebRequest KVRaninSDK::MakeRequest(std::string_view path, std::string bytes) const {
  return {IsConnected() ? Root() + std::string(path) : "", std::move(bytes), _bundleId, _authorities, patience};
}

void KVRaninSDK::FetchRanking(const std::string& ranking_id, const std::string& geo, int start, int end,
                              onFetchRankingCallback callback) {
  const std::string& region = geo.empty() ? _userGeo : geo;
  // Uses callback by reference, which is fine because it runs only before callback is moved into
  // Send.
  const auto refuse = [&](int code, const char* message) {
    if (callback) callback(false, code, message, {});
  };
  if (_bundleId.empty()) return refuse(NO_BUNDLE, "bundle_id不能为空");
  if (region.empty()) return refuse(NO_GEO, "geo 不能为空");
  if (ranking_id.empty()) return refuse(NO_RANKING, "ranking_id不能为空");

  com::quillon::rankinglist::r::FetchRankingReq message;
  message.set_bundle_id(_bundleId);
  message.set_ranking_id(ranking_id);
  message.set_user_geo(region);
  // Clamped before the cast: -5 becomes 0, where the cast alone would give 4294967291.
  message.set_start(static_cast<std::uint32_t>(std::max(start, 0)));
  message.set_end(static_cast<std::uint32_t>(end));
  KVRWebRequestMgr::Instance().Send(_host, MakeRequest(MemberStr(TAction::FETCH_RANKING), message.SerializeAsString()),
                                    ReadFetch, std::move(callback));
}

void KVRaninSDK::CommitRankingScore(const std::string& userid, const std::string& ranking_id,
                                    const std::vector<std::int32_t>& scores, const std::string& extends_info,
                                    bool is_overwrite, onBoolCallback callBack) {
  const std::string& user = userid.empty() ? _userId : userid;
  const auto refuse = [&](int code, const char* message) {
    if (callBack) callBack(false, code, message);
  };
  if (_bundleId.empty()) return refuse(NO_BUNDLE, "bundle_id不能为空");
  // Unlike FetchRanking, this takes no region from the caller, so Init has to have set one.
  if (_userGeo.empty()) return refuse(NO_GEO, "geo 不能为空");
  if (ranking_id.empty()) return refuse(NO_RANKING, "ranking_id不能为空");
  if (user.empty()) return refuse(NO_USER, "user_id不能为空");
  if (scores.empty()) return refuse(NO_SCORES, "scores不能为空");

  com::quillon::rankinglist::r::RankingScoreCommitReq message;
  message.set_bundle_id(_bundleId);
  message.set_ranking_id(ranking_id);
  message.set_user_id(user);
  message.set_user_geo(_userGeo);
  message.mutable_score()->Add(scores.begin(), scores.end());
  message.set_extends_info(extends_info);
  message.set_is_overwrite(is_overwrite);
  KVRWebRequestMgr::Instance().Send(
      _host, MakeRequest(MemberStr(TAction::COMMIT_RANKING_SCORE), message.SerializeAsString()), ReadCommit,
      [callBack = std::move(callBack)](bool isSucess, int code, const std::string& text, const Rows&) {
        if (callBack) callBack(isSucess, code, text);
      });
}
}  // namespace Korvo
