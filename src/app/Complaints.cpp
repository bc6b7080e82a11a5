#include "app/Complaints.h"

#include <fmt/ranges.h>

#include <mutex>

#include "engine/Log.h"

namespace {
std::mutex guard;  // the store writes into the log from a thread of its own
std::vector<std::string> heard;

bool Hear(Log::Level level, std::string_view text) {
  if (level == Log::Level::Info) return true;
  std::scoped_lock lock(guard);
  heard.emplace_back(text);
  return true;
}
}  // namespace

void Complaints::Listen() { Log::Listen(Hear); }

bool Complaints::Take(std::string_view part) {
  std::scoped_lock lock(guard);
  auto found =
      std::find_if(heard.begin(), heard.end(), [&](const std::string& text) { return text.find(part) != text.npos; });
  if (found == heard.end()) return false;
  heard.erase(found);
  return true;
}

std::string Complaints::Rest() {
  std::scoped_lock lock(guard);
  return fmt::format("{}", fmt::join(heard, "\n"));
}
