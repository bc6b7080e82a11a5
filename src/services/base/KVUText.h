#pragma once
#include <array>
#include <deque>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Singleton.h"

namespace Korvo {
// The newest lines of the services and of the device, for the testers' panel: by category, by the place of the game
// they are about, or by the device's own name for them.
class KVUText final : public Singleton<KVUText> {
 public:
  static constexpr std::size_t PAGE = 25, MOST = 20'000;
  static constexpr const char* ALL = "All";

  void Init();  // hears the device
  void SetText(std::string_view tag, std::string_view text, int level, std::string_view node);

  std::vector<std::string> GetText(std::span<const std::string> names) const;  // in pages of 25 lines
  std::string GetText(std::string_view tag) const;                             // of one category
  std::vector<std::string> GetAllText() const;
  std::vector<std::string> GetNodeNames() const;
  void RemoveText(std::span<const std::string> names);  // ALL takes everything; others stay in GetAllText

  std::function<std::int64_t()> clock;        // what a wall clock shows, in seconds since 1970
  std::int64_t TimeOf(int lineNumber) const;  // when it was written; 0 if nobody knows

  // Whatever is written while it lives.
  class Capture {
   public:
    Capture();
    ~Capture();
    Capture(const Capture&) = delete;
    std::string text;
  };

 private:
  enum Kind { Node, Native, Tag, NONE };  // whose names a line goes by
  struct Line {
    std::string text;  // with its number in front
    std::array<std::string, NONE> names;
    int number = 0;
    std::int64_t time = 0;
  };
  Kind KindOf(std::string_view name, std::initializer_list<Kind> order) const;
  void Add(Line line, int level);
  void OnNativeLogLine(const std::string& payload);

  std::deque<Line> _lines;
  int _lineNumber = 100000;
  Capture* _capture = nullptr;
};
}  // namespace Korvo
