#pragma once
#include <map>

#include "arena/Battles.h"

// What many battles say together.
namespace Arena {

// How the home fares in battles that are won, and in which waves it falls in the others.
std::string HomeLine(const Battles& battles);

// Who takes any card takes it by chance: how often he wins with one is to be compared with how often he does when he
// had the choice and took another.
class CardWorth {
 public:
  void Add(const Battles& battles);
  void Print() const;

 private:
  struct Card {
    std::array<double, 2> battles{}, won{};  // refused, taken
  };
  std::map<int, Card> _cards;
};

// On how many boards each kind of tower stood when the battle was won, and what it did there.
class TowerShare {
 public:
  void Add(const Battles& battles);
  void Print() const;

 private:
  struct Kind {
    double battles = 0, won = 0, damage = 0;  // with it, and its share of all damage in those that were won
  };
  std::array<Kind, Report::KINDS> _kinds{};
  double _battles = 0, _won = 0;
};
}  // namespace Arena
