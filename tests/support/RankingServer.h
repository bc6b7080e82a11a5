#pragma once
#include <sys/types.h>

#include <cstdio>
#include <string>

// The leaderboard service of tools/ranking as a process of its own, which ends with this object or with the test.
class RankingServer {
 public:
  RankingServer();
  ~RankingServer();
  RankingServer(const RankingServer&) = delete;
  RankingServer& operator=(const RankingServer&) = delete;

  // A command, such as "fetch late 9" or "received", and its answer; docs/ranking.md has all of them.
  std::string Say(const std::string& command);

  std::string url;        // "https://localhost:40123/"
  std::string authority;  // the file with the certificate that vouches for it
  std::string stranger;   // the same service, vouched for by nobody we know

 private:
  std::string ReadLine();

  pid_t _process = 0;
  std::FILE *_input, *_output;
};
