#include "services/time/KVUNtpTimeAsync.h"

// A page cannot ask such servers.
Task<> Korvo::KVUNtpTimeAsync::GetTime(std::vector<std::string>, std::function<void(const std::string&)> answer) {
  answer({});
  co_return;
}
