#pragma once
#include <chrono>
#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <variant>

// All saved values in memory, and what is stored with them to tell whether they are still the same.
class StoreValues {
 public:
  using Held = std::variant<std::monostate, int, float, std::string>;  // monostate: erased
  struct Value {
    Held held;
    std::uint64_t sum = 0;   // what it adds to the sum of all
    bool isChanged = false;  // since the last commit
  };
  struct TextHash : std::hash<std::string_view> {
    using is_transparent = void;
  };
  using Map = std::unordered_map<std::string, Value, TextHash, std::equal_to<>>;
  using Entry = Map::value_type;

  struct Stamp {
    std::int64_t sum = 0;      // over keys, types and contents
    std::int64_t commits = 0;  // of two copies the one with more is newer; 0 if an earlier version stored it
  };

  Map map;
  Stamp stamp;

  void Add(Entry& entry);           // brings the sum up to date
  bool Check(const Stamp& stored);  // whether all values are here as they were stored with that one

  static constexpr std::size_t MOST_COPIES = 5;  // days
  static constexpr std::chrono::minutes COPY_EVERY{1};
  // What today's copy is called: 0012-2026-12-31, a number that grows and the day.
  static std::string NameOfCopy(const std::string& newest);
};
