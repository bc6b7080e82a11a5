#pragma once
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

  void Add(Entry& entry);  // brings the sum up to date
};
