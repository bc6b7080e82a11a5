/*
 * Plays whole games with simulated players to see how often a level is won. Play goes wave by
 * wave: it spends Pennies on deals, merges towers, puts the best on the road, fights, and takes a
 * card. FightWave lets the towers shoot along the road first and then lets whoever is left hurt
 * the home. All luck comes from one Chance seeded by level and seed, so a game can be repeated,
 * but one more or one fewer draw shifts everything after it. WinRate counts the games won over
 * many seeds.
 */
#include "balance/Play.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <random>

#include "balance/Model.h"

namespace Balance {
namespace {
constexpr double CARD = .25, STAR_2 = 1.35, STAR_4 = 1.3;  // what a card and the tricks of a star add to a kind
constexpr int FROST = 5;

class Chance {
 public:
  explicit Chance(unsigned seed) : _random(seed) {}
  // From 0 to end - 1; end must be above 0, or the remainder divides by zero.
  int Below(int end) { return static_cast<int>(_random() % static_cast<unsigned>(end)); }
  // The generator gives 32 bits, so dividing by 2 to the 32nd keeps this below 1.
  double Share() { return _random() / 4294967296.0; }
  template <class T>
  void Shuffle(std::vector<T>& list) {
    // Swaps each place, from the back, with a random one at or before it. std::shuffle may order
    // differently from one standard library to another; this does not.
    for (std::size_t i = list.size(); i > 1; --i)
      std::swap(list[i - 1], list[static_cast<std::size_t>(Below(static_cast<int>(i)))]);
  }

 private:
  std::mt19937 _random;
};

struct Tower {
  const Kind* kind;
  int quality;
  // Makes a tower a key of Owned: by place in the Kinds table, then by quality.
  auto operator<=>(const Tower&) const = default;
  // Leaves out stars and power. Two equal towers merged are worth 2.5 of one, not 2.
  double Worth() const { return kind->attack * kind->rate * kind->hits * std::pow(MERGE, quality - 1); }
};
using Stars = std::map<const Kind*, int>;

struct Fight {
  double damage, seconds;  // to the home, until the wave is over
};

struct Enemy {
  double health, start, speed;
  bool flies;
  int attack;
  // When it comes to a place of the road; after 30 seconds it runs.
  double Reaches(double place) const {
    // At speed .5, place 24 would take 48 seconds; the enemy walks 15 units in 30 seconds and runs
    // the other 9 at .75, so it needs 42.
    double time = place / speed;
    return start + (time < 30 ? time : 30 + (place - 30 * speed) / (1.5 * speed));
  }
};

// The wave in the order in which it climbs out, one a second.
std::vector<Enemy> Comers(int level, int wave, double slow, Chance& chance) {
  std::vector<Size> order;
  std::array<int, SIZES> crowd = Crowd(level, wave);
  for (int size = 0; size < SIZES; ++size)
    order.insert(order.end(), static_cast<std::size_t>(crowd[static_cast<std::size_t>(size)]), static_cast<Size>(size));
  chance.Shuffle(order);
  double point = POINT * PlannedStrength(level) * Growth(wave);
  std::vector<Enemy> enemies;
  for (Size size : order) {
    const SizeInfo& info = InfoOf(size);
    // The size before the push is the second in which this one starts: 0, 1, 2 and so on.
    enemies.push_back(
        {point * info.points, static_cast<double>(enemies.size()), info.speed * slow, size == Fly, info.attack});
  }
  return enemies;
}

// The part of the road that a tower reaches.
struct Stretch {
  double start, end, damage;  // a second
  const Kind* kind;
};
std::vector<Stretch> Guard(int road, double length, const std::vector<Tower>& towers, Stars& stars, double power) {
  std::vector<Stretch> line;
  double winding = 1.2 + .04 * (road - 12);  // a long road passes the same tower again and again
  for (std::size_t i = 0; i < towers.size(); ++i) {
    const auto& [kind, quality] = towers[i];
    // Half the piece of a straight road inside the circle of the range, with the tower a little
    // aside, stretched by the winding. The floor of .3 keeps the root real for a short range.
    double range = kind->range + .1 * (quality - 1), half = winding * std::sqrt(std::max(.3, range * range - .8));
    // Steps of .618 spread the towers evenly however many there are. The first, which is the best,
    // stands at .5 of the length, the second at about .16, the third at about .71.
    double middle = length * (.05 + .9 * std::fmod(static_cast<double>(i) * .618 + .5, 1));
    // Reading stars[kind] adds a 0 for a kind without cards, hence the reference that is not
    // const.
    double damage = .85 * power * kind->attack * kind->rate * std::pow(MERGE, quality - 1) * (1 + CARD * stars[kind]);
    if (stars[kind] >= 2) damage *= STAR_2;
    if (stars[kind] >= 4) damage *= STAR_4;
    line.push_back({std::max(0., middle - half), std::min(length, middle + half), damage, kind});
  }
  return line;
}

// Each tower hurts one after the other as they come by, and those behind him if it hits several.
void Shoot(std::vector<Stretch> line, std::vector<Enemy>& enemies) {
  // By where they begin, so that each tower meets only the health that those before it have left.
  // The line is a copy, and the caller's order stays.
  std::stable_sort(line.begin(), line.end(), [](const Stretch& a, const Stretch& b) { return a.start < b.start; });
  for (const Stretch& s : line) {
    double now = 0;
    for (std::size_t i = 0; i < enemies.size(); ++i) {
      Enemy& e = enemies[i];
      if (e.health <= 0 || !(e.flies ? s.kind->air : s.kind->ground)) continue;
      // The tower starts when it is free and the enemy is there; one that has passed by then gets
      // away.
      double begin = std::max(now, e.Reaches(s.start)), leave = e.Reaches(s.end);
      if (begin >= leave) continue;
      // With 30 health, 10 damage a second, and in reach from second 2 to 4, an enemy loses 20 and
      // walks on with 10.
      now = std::min(leave, begin + e.health / s.damage);
      double done = (now - begin) * s.damage, rest = s.kind->hits - 1;
      e.health -= done;
      // With 2.6 hits, the next in the list loses as much as the target and the one after it .6 of
      // that.
      for (std::size_t k = i + 1; k < enemies.size() && rest > 0; ++k, --rest)
        enemies[k].health -= done * std::min(1., rest);
    }
  }
}

Fight FightWave(int level, int wave, const std::vector<Tower>& towers, Stars& stars, int road, double power,
                Chance& chance) {
  auto frosts = std::count_if(towers.begin(), towers.end(), [](const Tower& t) { return t.kind->id == FROST; });
  // One Frost slows by 10.5%, two by 21%, and from three on it stays at 30%.
  double length = road * .76, slow = 1 - .3 * std::min(1., .35 * static_cast<double>(frosts));
  std::vector<Enemy> enemies = Comers(level, wave, slow, chance);
  const std::vector<Stretch> line = Guard(road, length, towers, stars, power);
  Shoot(line, enemies);

  double atHome = 20 * power;  // damage a second at the gate
  // Towers that reach the end of the road help at the gate with .7 of their damage.
  for (const Stretch& s : line)
    if (s.end >= length) atHome += .7 * s.damage;
  std::vector<std::pair<double, const Enemy*>> left;
  // The .5 also drops crumbs that rounding leaves of a beaten enemy.
  for (const Enemy& e : enemies)
    if (e.health > .5) left.emplace_back(e.Reaches(length), &e);
  std::sort(left.begin(), left.end());
  double now = 0, hurt = 0;
  for (const auto& [arrival, e] : left) {
    // The gate fights one at a time, but those who wait hurt the home too. If two come at 50 and
    // 51 and take 4 seconds each, the first hurts for 4 seconds and the second, beaten at 58, for
    // 7.
    now = std::max(now, arrival) + e->health / atHome;
    hurt += e->attack * (1 + .04 * level) * (now - arrival);
  }
  return {hurt, std::max(now, static_cast<double>(enemies.size()) + length / .6)};
}

int DrawQuality(int wave, Chance& chance) {
  // In wave 5 the weights are 75, 25, 0: a roll of 80 passes the first, leaves 5, and gives
  // quality 2.
  int roll = chance.Below(100), quality = 1;
  for (int weight : Qualities(wave)) {
    if (roll < weight) return quality;
    roll -= weight;
    ++quality;
  }
  return quality;
}

using Owned = std::map<Tower, int>;

void Merge(Owned& have, const std::vector<const Kind*>& kinds) {
  // From low to high, so that one call carries through: four of quality 1 become two of 2 and then
  // one of 3. Nothing goes above 5.
  for (int quality = 1; quality <= 4; ++quality)
    for (const Kind* kind : kinds)
      if (int pairs = have[{kind, quality}] / 2; pairs > 0) {
        have[{kind, quality}] %= 2;
        have[{kind, quality + 1}] += pairs;
      }
}

// As many as there is room for.
std::vector<Tower> Best(const Owned& have, int road) {
  std::vector<Tower> towers;
  for (const auto& [tower, count] : have) towers.insert(towers.end(), static_cast<std::size_t>(count), tower);
  std::stable_sort(towers.begin(), towers.end(), [](const Tower& a, const Tower& b) { return a.Worth() > b.Worth(); });
  // Room for 20 towers on a road of 12 and 44 on one of 24. The rest stay in have and can still
  // merge later.
  towers.resize(std::min(towers.size(), static_cast<std::size_t>(2 * road - 4)));
  return towers;
}
}  // namespace

Result Play(int level, unsigned seed, const Style& style) {
  Chance chance(seed * 977 + static_cast<unsigned>(level));
  double power = style.power.value_or(Power(level));
  std::vector<const Kind*> kinds;
  for (const Kind& kind : Kinds())
    if (OpensAfter(kind.id) < level) kinds.push_back(&kind);
  // Shuffled before the cut, so the five are a random choice from the open kinds.
  chance.Shuffle(kinds);
  kinds.resize(std::min<std::size_t>(5, kinds.size()));
  auto anyKind = [&] { return kinds[static_cast<std::size_t>(chance.Below(static_cast<int>(kinds.size())))]; };

  Owned have;
  Stars stars;
  int road = 12, coins = 0, wave = 1;
  double full = 1000 * power, home = full, seconds = 0;
  for (; wave <= Waves(level); ++wave) {
    int deals = 1;
    // What is left carries over: 6, then 13, then 21 Pennies in wave 3, which pays one reroll and
    // leaves 6.
    for (coins += Pennies(wave); style.rerolls && coins >= REROLL; coins -= REROLL) ++deals;
    for (int i = 0; i < 3 * deals; ++i) {
      if (chance.Share() < .22)
        road = std::min(24, road + 2);
      else
        ++have[{anyKind(), DrawQuality(wave, chance)}];
    }
    if (style.merges) Merge(have, kinds);
    const std::vector<Tower> towers = Best(have, road);

    Fight fight = FightWave(level, wave, towers, stars, road, power, chance);
    home -= fight.damage;
    seconds += fight.seconds / 1.2 + 12;
    if (home <= 0) return {false, wave, 0, seconds / 60};

    // Three cards, each for a kind or for the home.
    auto gain = [&](const Kind* kind) {
      // What one more star adds to the towers now on the road; 0 for the home or a kind with five
      // stars.
      double worth = 0;
      if (kind && stars[kind] < 5)
        for (const Tower& t : towers) worth += t.kind == kind ? t.Worth() : 0;
      // The next star would be the second or fourth, which bring STAR_2 and STAR_4 in Guard.
      bool trick = kind && (stars[kind] == 1 || stars[kind] == 3);
      return worth * (CARD + (trick ? .35 : 0));
    };
    const Kind* chosen = nullptr;
    for (int i = 0; i < 3; ++i) {
      const Kind* card = chance.Share() > .35 ? anyKind() : nullptr;
      // The first card is taken unless the style takes none. Only Cards::Best looks on, and
      // changes only for a strictly greater gain, so a home card never replaces an earlier one.
      if (i == 0 ? style.cards != Cards::None : style.cards == Cards::Best && gain(card) > gain(chosen)) chosen = card;
    }
    // A home card, or a kind that is full, heals a fifth of the home instead.
    if (chosen && stars[chosen] < 5)
      ++stars[chosen];
    else if (style.cards != Cards::None)
      home = std::min(full, home + .2 * full);
  }
  // The loop has stepped one past the last wave.
  return {true, wave - 1, home > .99 * full ? 3 : home > .49 * full ? 2 : 1, seconds / 60};
}

// Each chapter starts easier than the last one ended.
double PlannedStrength(int level) {
  constexpr double FIRST[CHAPTER] = {1, 1.4, 1.7, 2.3, 2.5, 3, 3, 3, 3, 2.7};
  const int number = (level - 1) % CHAPTER;
  // Level 10 comes to 2.7 * 1.33 = 3.59, level 11 to 2.4 * 1.3525 = 3.25.
  return (level <= CHAPTER ? FIRST[number] : 2.4 + .02 * number) * Power(level);
}

double WinRate(int level, const Style& style, int players) {
  int won = 0;
  // The seeds are the same in every call, so a changed rate comes from changed numbers or style.
  // players must be above 0.
  for (int seed = 0; seed < players; ++seed) won += Play(level, static_cast<unsigned>(seed), style).won;
  return static_cast<double>(won) / players;
}
}  // namespace Balance
