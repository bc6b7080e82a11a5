#pragma once
#include <fmt/format.h>

#include <string_view>

// Developer log. Nothing may be logged in what runs for every object every frame.
namespace Log {
enum class Level { Info, Warn, Error };

void Write(Level level, std::string_view text);
void SetEnabled(bool on);  // errors are always written

template <class... A>
void Info(fmt::format_string<A...> text, A&&... args) {
  Write(Level::Info, fmt::format(text, std::forward<A>(args)...));
}
template <class... A>
void Warn(fmt::format_string<A...> text, A&&... args) {
  Write(Level::Warn, fmt::format(text, std::forward<A>(args)...));
}
template <class... A>
void Error(fmt::format_string<A...> text, A&&... args) {
  Write(Level::Error, fmt::format(text, std::forward<A>(args)...));
}

// Sees every line before it is written, also while the log is switched off, and answers whether it is still to be
// written. One at a time; nullptr ends it.
using Listener = bool (*)(Level level, std::string_view text);
void Listen(Listener listener);
}  // namespace Log
