#pragma once
#include <algorithm>
#include <span>
#include <vector>

#include "engine/OrderedMap.h"
#include "engine/Random.h"

// Draws that decide the game.
namespace Util {
// An index, each as likely as its weight; -1 if all weights are 0.
int DrawByWeight(std::span<const int> weights);
// The same, but 0 if there is nothing to draw from.
inline int RandByWeight(std::span<const int> weights) { return std::max(DrawByWeight(weights), 0); }
// A key of the map, or an empty one.
template <class K>
K RandByWeight(const OrderedMap<K, int>& weights) {
  std::vector<int> values;
  for (const auto& [key, weight] : weights) values.push_back(weight);
  const int drawn = DrawByWeight(values);
  return drawn < 0 ? K{} : (weights.begin() + drawn)->first;
}

// The items in another order.
template <class T>
std::vector<T> RandList(const std::vector<T>& list) {
  std::vector<T> shuffled;
  for (const T& item : list) {
    const int at = Random::Rules().Int(0, static_cast<int>(shuffled.size()) + 1);
    shuffled.insert(shuffled.begin() + at, item);
  }
  return shuffled;
}
// One of at least one item.
template <class T>
const T& RandomInList(const std::vector<T>& list) {
  return list[static_cast<std::size_t>(Random::Rules().Int(0, static_cast<int>(list.size())))];
}
// The same, but an empty value if there is none.
template <class T>
T RandomInArray(const std::vector<T>& array) {
  return array.empty() ? T{} : RandomInList(array);
}

// Whether a draw from above `min` up to `max` is at most `rate`.
bool TriggerRandom(int rate, int min, int max);
// A sum in at most so many parts, none of them empty.
std::vector<int> GetRandomSumByNum(int sum, int count);
}  // namespace Util
