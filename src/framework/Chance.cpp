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

bool Util::TriggerRandom(int rate, int min, int max) {
  return rate > min && Random::Rules().Int(min + 1, max + 1) <= rate;
}

std::vector<int> Util::GetRandomSumByNum(int sum, int count) {
  std::vector<int> parts;
  if (count < 1) return parts;
  for (int i = 0; i < count; ++i) parts.push_back(sum / count + (i < sum % count));
  const auto any = [&]() -> int& { return parts[static_cast<std::size_t>(Random::Rules().Int(0, count))]; };
  for (int i = 0; i < 2 * count; ++i) {
    int &from = any(), &to = any();
    if (from < 2) continue;
    const int moved = Random::Rules().Int(1, from);
    from -= moved;
    to += moved;
  }
  std::erase_if(parts, [](int part) { return part < 1; });
  return parts;
}
