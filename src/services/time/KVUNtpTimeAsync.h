#pragma once
#include <span>

#include "engine/Task.h"

namespace Korvo {
// The time from an SNTP server. Names are looked up and answers awaited on a thread of their own.
class KVUNtpTimeAsync {
 public:
  // Answers as KVUTimeClient wants it: the text of the time, or nothing once all servers have failed.
  static Task<> GetTime(std::vector<std::string> servers, std::function<void(const std::string&)> answer);

  static constexpr std::size_t SIZE = 48;  // of a question and of its answer
  // What a server's bytes say; nothing if they are no answer.
  static std::optional<std::int64_t> Read(std::span<const unsigned char> reply);
};
}  // namespace Korvo
