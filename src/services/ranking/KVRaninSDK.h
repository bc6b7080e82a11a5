#pragma once
#include "engine/Singleton.h"

namespace Korvo {
struct KVRWebRequest;

// A row of a ranking. The text is what the player's game tells of him.
struct KVRankingInfo {
  std::string user_id;
  std::vector<std::int32_t> scores;  // the first counts most
  std::string extends_info;
  std::string toString() const;  // for logs
};

// Rankings of all who play, kept by a service in the network. Asked in a frame, answered exactly once: at once if a
// value is missing, otherwise in a later frame of the host. Codes are 200, 2001 for an answer without content, 201 to
// 206 if a value is missing, 4000 if nobody was reached, or what else the service answered over HTTP.
class KVRaninSDK final : public Singleton<KVRaninSDK> {
 public:
  using Rows = std::optional<std::vector<KVRankingInfo>>;  // none if there was no answer, or one without content
  using onFetchRankingCallback = std::function<void(bool isSucess, int code, const std::string& message, Rows list)>;
  using onBoolCallback = std::function<void(bool isSucess, int code, const std::string& message)>;

  // Where the service is: "https://.../". Without it all requests end with 4000. A peer on this machine has
  // certificates of its own: name the file of who vouches for them. A region may have a service of its own.
  void Connect(const std::string& serviceRoot, const std::string& authorities = {},
               const std::string& regionalRoot = {});
  bool isInLan = false;  // the service of the region is asked
  bool IsConnected() const { return !Root().empty(); }
  int patience = 8;         // seconds for each answer
  static bool IsWaiting();  // for any answer

  void Init(const std::string& bundleId, const std::string& userId, const std::string& user_geo);
  // In whose frames answers come. Without a host nothing is sent, and nobody hears of it; nor once its life has ended.
  void setMonBehaviour(const Life& host) { _host = host.Now(); }

  // Rows from one position to another, counted from 0. Without a region Init's counts.
  void FetchRanking(const std::string& ranking_id, const std::string& geo, int start, int end,
                    onFetchRankingCallback callback);
  // Without a user Init's counts.
  void CommitRankingScore(const std::string& userid, const std::string& ranking_id,
                          const std::vector<std::int32_t>& scores, const std::string& extends_info, bool is_overwrite,
                          onBoolCallback callBack);

 private:
  const std::string& Root() const { return isInLan ? _regionalRoot : _serviceRoot; }
  KVRWebRequest MakeRequest(std::string_view path, std::string bytes) const;

  std::string _serviceRoot, _regionalRoot, _authorities, _bundleId, _userId, _userGeo;
  Life::Token _host;
};
}  // namespace Korvo
