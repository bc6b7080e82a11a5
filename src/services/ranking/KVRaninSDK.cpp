#include "services/ranking/KVRaninSDK.h"

#include "services/ranking/KVRWebRequestMgr.h"

namespace Korvo {
static KVRWebRequestMgr& Requests() { return KVRWebRequestMgr::Instance(); }

void KVRaninSDK::Connect(const std::string& serviceRoot, const std::string& authorities) {
  Requests().Connect(serviceRoot, authorities);
}
bool KVRaninSDK::IsConnected() const { return Requests().IsConnected(); }

void KVRaninSDK::Init(const std::string& bundleId, const std::string& userId, const std::string& user_geo) {
  Requests().setBundleId(bundleId);
  Requests().setUserId(userId);
  Requests().setUserGeo(user_geo);
}
void KVRaninSDK::setMonBehaviour(const Life& host) { Requests().setMonBehaviour(host); }

void KVRaninSDK::FetchRanking(const std::string& ranking_id, const std::string& geo, int start, int end,
                              onFetchRankingCallback callback) {
  Requests().FetchRanking(ranking_id, geo, start, end, std::move(callback));
}
void KVRaninSDK::CommitRankingScore(const std::string& userid, const std::string& ranking_id,
                                    const std::vector<std::int32_t>& scores, const std::string& extends_info,
                                    bool is_overwrite, onBoolCallback callBack) {
  Requests().CommitRankingScore(userid, ranking_id, {}, scores, extends_info, is_overwrite, std::move(callBack));
}
}  // namespace Korvo
