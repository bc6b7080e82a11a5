#include <fmt/format.h>

#include <algorithm>
#include <fstream>
#include <thread>

#include "balance/Model.h"
#include "balance/Play.h"
#include "balance/Tables.h"

using namespace Balance;

namespace {
// work(0) to work(count - 1) on all cores.
template <class F>
void Each(int count, F work) {
  std::atomic<int> next = 0;
  std::vector<std::jthread> workers;
  for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i)
    workers.emplace_back([&] {
      for (int n; (n = next++) < count;) work(n);
    });
}

void ShowRows(int level) {
  fmt::print("wave  health %  attack %  Pennies  Sparks  enemies\n");
  for (int wave = 1; wave <= Waves(level); ++wave) {
    fmt::print("{:4} {:9.0f} {:9} {:8} {:7}  {}:", wave, 100 * (Strength(level) * Growth(wave) - 1), 4 * level,
               Pennies(wave), Sparks(wave), PatternOf(level, wave).name);
    auto crowd = Crowd(level, wave);
    for (int size = 0; size < SIZES; ++size)
      if (int count = crowd[static_cast<std::size_t>(size)])
        fmt::print(" {} {}", count, InfoOf(static_cast<Size>(size)).name);
    fmt::print("\n");
  }
}

void ShowLevels() {
  constexpr int PLAYERS = 300;
  const Style styles[] = {
      {}, {.merges = false}, {.cards = Cards::First}, {.cards = Cards::None}, {.rerolls = false}, {.power = 1}};
  std::vector<int> levels{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12};
  for (int level = 15; level <= LEVELS; level += 5) levels.push_back(level);
  std::vector<std::array<double, 6>> rates(levels.size());
  Each(static_cast<int>(levels.size()) * 6, [&](int job) {
    auto level = static_cast<std::size_t>(job / 6), style = static_cast<std::size_t>(job % 6);
    rates[level][style] = WinRate(levels[level], styles[style], PLAYERS);
  });
  fmt::print("level  health x  power | wins in 100: careful  no merge  first card  no card  no reroll  never grew\n");
  for (std::size_t i = 0; i < levels.size(); ++i) {
    fmt::print("{:5} {:9.2f} {:6.2f} |             ", levels[i], PlannedStrength(levels[i]), Power(levels[i]));
    for (double rate : rates[i]) fmt::print("{:9.0f}", 100 * rate);
    fmt::print("\n");
  }
}

bool Fill(const std::filesystem::path& tables) {
  for (const auto& [name, text] : FillTables(tables)) {
    bool written = (std::ofstream(tables / name) << text << std::flush).good();
    fmt::print("{} {}\n", written ? "filled" : "cannot write", (tables / name).string());
    if (!written) return false;
  }
  return true;
}
}  // namespace

int main(int count, char** arguments) {
  std::string_view what = count > 1 ? arguments[1] : "";
  if (what == "fill") return Fill(count > 2 ? arguments[2] : "content/tables") ? 0 : 1;
  if (what == "levels") return ShowLevels(), 0;
  const int level = what == "rows" && count == 3 ? std::atoi(arguments[2]) : 0;
  if (level >= 1 && level <= LEVELS) return ShowRows(level), 0;
  return fmt::print("balance fill [content/tables] | levels | rows 1 to {}\n", LEVELS), 1;
}
