#include "arena/Weigh.h"

#include <algorithm>
#include <cmath>

namespace Arena {
namespace {
// Wins follow 1 / (1 + e^(steep * (x - middle))), where x is the logarithm of the strength.
struct Curve {
  double middle = 0, steep = 6;
  double At(double x) const { return 1 / (1 + std::exp(steep * (x - middle))); }
  double Where(double wins) const { return middle + std::log(1 / wins - 1) / steep; }
};

struct Result {
  double x;
  bool isWon;
};

// The likeliest curve, by trying: there are few battles, and how steep it is is known roughly beforehand.
Curve Fit(const std::vector<Result>& results) {
  constexpr double USUAL = 6, SPREAD = .4;  // steepness, and the spread of its logarithm
  Curve best;
  double most = -1e300;
  for (double steep = 2.5; steep < 15; steep *= 1.1)
    for (double middle = -3; middle < 3; middle += .01) {
      const Curve curve{middle, steep};
      double likely = -std::pow(std::log(steep / USUAL) / SPREAD, 2) / 2 - std::pow(middle / 1.5, 2) / 2;
      for (const Result& result : results) {
        const double wins = std::clamp(curve.At(result.x), 1e-6, 1 - 1e-6);
        likely += std::log(result.isWon ? wins : 1 - wins);
      }
      if (likely > most) best = curve, most = likely;
    }
  return best;
}
}  // namespace

Weight Weigh(Stage stage, const Style& style, int battles, double wins) {
  constexpr int ROUNDS = 8;
  constexpr double FURTHEST = .7, BESIDE = .12;  // of a step, and on both sides of the answer so far
  const double now = stage.strength, goal = std::clamp(wins / 100, .03, .97);
  const int each = std::max(1, battles / ROUNDS);
  std::vector<Result> results;
  Weight weight;
  double x = 0;
  for (int round = 0; round < ROUNDS; ++round) {
    stage.strength = now * std::exp(x);
    const Battles fought(stage, style, each);
    stage.seed += static_cast<unsigned>(each);
    for (const Report& report : fought.Reports()) results.push_back({x, report.outcome == Won});
    weight.failures += fought.Failures();
    const double better = Fit(results).Where(goal) + (round % 2 ? BESIDE : -BESIDE);
    x = std::clamp(better, x - FURTHEST, x + FURTHEST);
  }
  const Curve curve = Fit(results);
  double known = 0;
  for (const Result& result : results) known += curve.At(result.x) * (1 - curve.At(result.x));
  weight.strength = std::exp(curve.Where(goal));
  weight.error = 1 / (curve.steep * std::sqrt(std::max(known, .1)));
  weight.now = 100 * curve.At(0);
  return weight;
}
}  // namespace Arena
