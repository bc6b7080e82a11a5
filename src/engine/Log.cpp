#include "engine/Log.h"

#include <cstdio>
#include <mutex>

namespace Log {
namespace {
bool enabled = true;
Listener listener = nullptr;
std::mutex writing;  // any thread may write
}  // namespace

void SetEnabled(bool on) {
  std::scoped_lock lock(writing);
  enabled = on;
}
void Listen(Listener to) {
  std::scoped_lock lock(writing);
  listener = to;
}

void Write(Level level, std::string_view text) {
  std::scoped_lock lock(writing);
  if (listener && !listener(level, text)) return;
  if (!enabled && level != Level::Error) return;
  const char* mark = level == Level::Error ? "error: " : level == Level::Warn ? "warning: " : "";
  std::fprintf(stderr, "%s%.*s\n", mark, static_cast<int>(text.size()), text.data());
}
}  // namespace Log
