#include "framework/Chance.h"

#include <numeric>

int Util::DrawByWeight(std::span<const int> weights) {
  int roll = Random::Rules().Int(0, std::accumulate(weights.begin(), weights.end(), 0));
  for (std::size_t i = 0; i < weights.size(); ++i) {
    roll -= weights[i];
    if (roll < 0) return static_cast<int>(i);
  }
  return -1;
}
