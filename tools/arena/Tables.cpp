#include "arena/Tables.h"

#include <cmath>
#include <numeric>

#include "config/Skills.h"
#include "config/Towers.h"
#include "framework/Util.h"

namespace Arena {
std::string HomeLine(const Battles& battles) {
  double hurt = 0, left = 0, minutes = 0;
  float lastFoe = 0;
  std::map<int, int> lost;  // by wave
  for (const Report& report : battles.Reports()) {
    if (report.outcome == Lost) ++lost[report.wave];
    lastFoe = std::max(lastFoe, report.lastFoe);
    if (report.outcome != Won) continue;
    hurt += report.home < 1;
    left += static_cast<double>(report.home);
    minutes += static_cast<double>(report.minutes);
  }
  const int won = battles.Count(Won);
  std::string line = fmt::format("{} hurt, {} left, {:.1f} minutes, last foe {:.0f} s", InHundred(hurt, won),
                                 InHundred(left, won), minutes / std::max(won, 1), static_cast<double>(lastFoe));
  for (const auto& [wave, times] : lost) line += fmt::format(", {} lost in wave {}", times, wave);
  return line;
}

// ---- cards
void CardWorth::Add(const Battles& battles) {
  for (const Report& report : battles.Reports())
    for (const Report::Choice& choice : std::span(report.choices).first(static_cast<std::size_t>(report.count)))
      for (int id : choice.offered) {
        const bool isTaken = id == choice.taken;
        ++_cards[id].battles[isTaken];
        _cards[id].won[isTaken] += report.outcome == Won;
      }
}

void CardWorth::Print() const {
  constexpr double ENOUGH = 20;
  std::vector<std::tuple<double, double, double, int>> lines;
  for (const auto& [id, card] : _cards) {
    const auto& [refused, taken] = card.battles;
    if (std::min(refused, taken) >= ENOUGH)
      lines.emplace_back(100 * (card.won[1] / taken - card.won[0] / refused), 50 * std::sqrt(1 / taken + 1 / refused),
                         taken, id);
  }
  std::sort(lines.begin(), lines.end());
  std::printf("more wins in 100 | give or take | taken | card\n");
  for (const auto& [more, error, taken, id] : lines)
    std::printf("%16.0f | %12.0f | %5.0f | %d %s\n", more, error, taken, id,
                Util::GetLocalize(BuffConfig::Get(id)->Name).c_str());
}

// ---- towers
void TowerShare::Add(const Battles& battles) {
  for (const Report& report : battles.Reports()) {
    const bool isWon = report.outcome == Won;
    ++_battles;
    _won += isWon;
    const double all = std::accumulate(report.damage.begin(), report.damage.end(), 1.);
    for (std::size_t kind = 0; kind < _kinds.size(); ++kind) {
      if (report.towers[kind] == 0) continue;
      ++_kinds[kind].battles;
      _kinds[kind].won += isWon;
      if (isWon) _kinds[kind].damage += report.damage[kind] / all;
    }
  }
}

void TowerShare::Print() const {
  std::printf(
      "| kind | on so many of 100 winning boards | wins in 100 with it | without | its share of the damage |\n"
      "|---|---|---|---|---|\n");
  for (std::size_t id = 1; id < _kinds.size(); ++id) {
    const Kind& kind = _kinds[id];
    const TowerInfoCfg* row = TowerInfoConfig::Get(static_cast<int>(id));
    if (row && row->Type == ETowerType::Tower)
      std::printf("| %s | %d | %d | %d | %d |\n", Util::GetLocalize(row->Name).c_str(), InHundred(kind.won, _won),
                  InHundred(kind.won, kind.battles), InHundred(_won - kind.won, _battles - kind.battles),
                  InHundred(kind.damage, kind.won));
  }
}
}  // namespace Arena
