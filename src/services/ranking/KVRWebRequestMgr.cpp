#include "services/ranking/KVRWebRequestMgr.h"

#include "engine/Task.h"

namespace Korvo {
namespace {
constexpr int UNREACHABLE = 4000;

struct Missing {
  int code;
  const char* message;
};
constexpr Missing BUNDLE{201, "bundle_id不能为空"}, GEO{203, "geo 不能为空"}, RANKING{204, "ranking_id不能为空"},
    USER{205, "user_id不能为空"}, SCORES{206, "scores不能为空"};

const std::string& Or(const std::string& value, const std::string& otherwise) {
  return value.empty() ? otherwise : value;
}

Task<> Later(std::function<void()> answer) {
  co_await NextFrame();
  answer();
}
}  // namespace

void KVRWebRequestMgr::Connect(const std::string& serviceRoot, const std::string& authorities) {
  _serviceRoot = serviceRoot;
  _authorities = authorities;
}

void KVRWebRequestMgr::FetchRanking(const std::string& ranking_id, const std::string& geo, int /*start*/, int /*end*/,
                                    KVRaninSDK::onFetchRankingCallback callBack) {
  if (!callBack) callBack = [](auto&&...) {};
  const auto refuse = [&](const Missing& what) { callBack(false, what.code, what.message, {}); };
  if (_bundleId.empty()) return refuse(BUNDLE);
  if (Or(geo, _userGeo).empty()) return refuse(GEO);
  if (ranking_id.empty()) return refuse(RANKING);
  if (_host.Alive())
    Start(_host, Later([callBack] { callBack(false, UNREACHABLE, "FetchRanking error :no service4000", {}); }));
}

void KVRWebRequestMgr::CommitRankingScore(const std::string& userid, const std::string& ranking_id,
                                          const std::string& geo, const std::vector<std::int32_t>& scores,
                                          const std::string& /*extends_info*/, bool /*is_overwrite*/,
                                          KVRaninSDK::onBoolCallback callBack) {
  if (!callBack) callBack = [](auto&&...) {};
  const auto refuse = [&](const Missing& what) { callBack(false, what.code, what.message); };
  if (_bundleId.empty()) return refuse(BUNDLE);
  if (Or(geo, _userGeo).empty()) return refuse(GEO);
  if (ranking_id.empty()) return refuse(RANKING);
  if (Or(userid, _userId).empty()) return refuse(USER);
  if (scores.empty()) return refuse(SCORES);
  if (_host.Alive()) Start(_host, Later([callBack] { callBack(false, UNREACHABLE, "no service"); }));
}
}  // namespace Korvo
