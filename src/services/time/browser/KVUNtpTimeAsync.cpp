#include "services/time/KVUNtpTimeAsync.h"

#include "engine/Download.h"
#include "services/time/KVUTime.h"

extern "C" {
void AskOwnServer();
double TimeOfOwnServer();  // 0 until it has answered, less if it did not say
}

// No page reaches such servers. The one that it came from says the time with each answer.
Task<> Korvo::KVUNtpTimeAsync::GetTime(std::vector<std::string>, std::function<void(const std::string&)> answer) {
  constexpr double PATIENCE = 5;
  if (Download::IsCutOff) co_return answer({});
  AskOwnServer();
  co_await Until(
      [end = GameTime::UnscaledNow() + PATIENCE] { return TimeOfOwnServer() != 0 || GameTime::UnscaledNow() > end; });
  const double time = TimeOfOwnServer();
  answer(time > 0 ? KVUTime::ToText(static_cast<std::int64_t>(time)) : std::string());
}
