#pragma once
#include "services/ranking/KVRaninSDK.h"

namespace Korvo {
// What KVRaninSDK is asked for: looks whether all that is needed is there, sends it and reads the answer.
class KVRWebRequestMgr final : public Singleton<KVRWebRequestMgr> {
 public:
  void Connect(const std::string& serviceRoot, const std::string& authorities);
  bool IsConnected() const { return !_serviceRoot.empty(); }
  void setBundleId(const std::string& bid) { _bundleId = bid; }
  void setUserId(const std::string& userid) { _userId = userid; }
  void setUserGeo(const std::string& geo) { _userGeo = geo; }
  void setMonBehaviour(const Life& mono) { _host = mono.Now(); }

  void FetchRanking(const std::string& ranking_id, const std::string& geo, int start, int end,
                    KVRaninSDK::onFetchRankingCallback callBack);
  void CommitRankingScore(const std::string& userid, const std::string& ranking_id, const std::string& geo,
                          const std::vector<std::int32_t>& scores, const std::string& extends_info, bool is_overwrite,
                          KVRaninSDK::onBoolCallback callBack);

 private:
  std::string _serviceRoot, _authorities, _bundleId, _userId, _userGeo;
  Life::Token _host;
};
}  // namespace Korvo
