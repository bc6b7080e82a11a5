#include "services/time/KVUTimeClient.h"

#include "engine/Download.h"
#include "services/base/KVLog.h"
#include "services/base/KVUtil.h"
#include "services/time/KVUNtpTimeAsync.h"
#include "services/time/KVUTime.h"

namespace Korvo {
void KVUTimeClient::GetTime(Answer answer) {
  if (_missing) return;
  if (sources.empty()) return answer({});
  _missing = sources.size();
  const auto isAnswered = std::make_shared<bool>(false);
  for (const Source& source : sources)
    source([this, answer, isAnswered](const std::string& text) {
      --_missing;
      const bool isTime = KVUTime::GetUTCTimeByDate(text).has_value();  // a login page of a network is none
      if (*isAnswered || (!isTime && _missing)) return;
      *isAnswered = true;
      answer(isTime ? text : std::string());
    });
}

static Task<> AskPage(std::string page, KVUTimeClient::Answer answer) {
  constexpr double PATIENCE = 5;
  KVLog::Log_Time("asks ", page);
  Download download(page, 1000, "http,https");
  co_await Until(
      [&, end = GameTime::UnscaledNow() + PATIENCE] { return download.Continue() || GameTime::UnscaledNow() > end; });
  answer(download.IsWhole() ? download.Bytes() : std::string());
}

void KVUTimeClient::Connect(std::string_view addresses) {
  sources.clear();
  std::vector<std::string> servers;
  for (std::string& address : KVUtil::GetStringBySplit(addresses, ',', addresses.size() + 1)) {
    if (address.find("://") != address.npos)
      sources.push_back([this, address](Answer answer) { Start(life, AskPage(address, std::move(answer))); });
    else if (!address.empty())
      servers.push_back(std::move(address));
  }
  if (!servers.empty())
    sources.push_back([this, servers = std::move(servers)](Answer answer) {
      Start(life, KVUNtpTimeAsync::GetTime(servers, std::move(answer)));
    });
}
}  // namespace Korvo
