#include "services/time/KVUNtpTimeAsync.h"

#include <netdb.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

#include <atomic>
#include <thread>

#include "engine/Download.h"
#include "services/base/KVLog.h"
#include "services/time/KVUTime.h"

namespace Korvo {
namespace {
// Both threads hold it, so the game may end while a server is silent.
struct Query {
  std::vector<std::string> servers, failed;
  std::optional<std::int64_t> time;
  std::atomic<bool> isOver = false;
};

std::optional<std::int64_t> AskServer(const std::string& server) {
  constexpr std::size_t SIZE = KVUNtpTimeAsync::SIZE;
  if (Download::IsCutOff) return {};
  const std::size_t colon = server.rfind(':');
  const std::string name = server.substr(0, colon), port = colon == server.npos ? "123" : server.substr(colon + 1);
  addrinfo wanted{}, *found = nullptr;
  wanted.ai_family = AF_INET;
  wanted.ai_socktype = SOCK_DGRAM;
  if (getaddrinfo(name.c_str(), port.c_str(), &wanted, &found) != 0) return {};
  const std::unique_ptr<addrinfo, decltype(&freeaddrinfo)> address(found, freeaddrinfo);

  const int socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  if (socket < 0) return {};
  const timeval patience{1, 500'000};
  setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
  setsockopt(socket, SOL_SOCKET, SO_SNDTIMEO, &patience, sizeof patience);
  unsigned char bytes[SIZE] = {0x1B};  // version 3, a client
  ssize_t size = 0;
  if (connect(socket, address->ai_addr, address->ai_addrlen) == 0 && send(socket, bytes, SIZE, 0) == SIZE)
    size = recv(socket, bytes, SIZE, 0);
  close(socket);
  return KVUNtpTimeAsync::Read({bytes, size > 0 ? static_cast<std::size_t>(size) : 0});
}

void AskServers(const std::shared_ptr<Query>& query) {
  for (const std::string& server : query->servers) {
    query->time = AskServer(server);
    if (query->time) break;
    query->failed.push_back(server);
  }
  query->isOver = true;
}
}  // namespace

Task<> KVUNtpTimeAsync::GetTime(std::vector<std::string> servers, std::function<void(const std::string&)> answer) {
  const auto query = std::make_shared<Query>();
  query->servers = servers;
  try {
    std::thread(AskServers, query).detach();
  } catch (const std::system_error&) {  // the system has no more threads
    query->isOver = true;
  }
  co_await Until([query] { return query->isOver.load(); });
  for (const std::string& server : query->failed) KVLog::Log_Time("no time from ", server);
  if (query->time) KVLog::Log_Time(servers[query->failed.size()], " tells the time");
  answer(query->time ? KVUTime::ToText(*query->time) : std::string());
}
}  // namespace Korvo
