#pragma once
#include <array>
#include <span>
#include <string>
#include <vector>

#include "battle/AutoPlayer.h"
#include "config/Enums.h"

// Battles of the simple player. Each is a process of its own, begun from the same state with its own seed, so a crash
// is counted and told. As many run at once as there are cores for this program: `taskset -c 0-2` leaves the others
// alone.
namespace Arena {

struct Style {
  std::string name;
  AutoStyle play;
  bool grows = true;
};

struct Stage {
  EBattleType type = EBattleType::Main;
  int level = 1;        // with its mode: 10007 is Hero 7
  double strength = 1;  // its enemies' health times this
  int reached = 0;      // how far the player is, if not just here
  unsigned seed = 1;    // of the first battle
  int atOnce = 0;       // that run beside one another; 0 is one for each core
};

enum Outcome { Hung, Won, Lost, Crashed, Complained };

// What a battle tells of itself, in memory that all processes share.
struct Report {
  struct Choice {
    std::array<int, 3> offered;
    int taken;
  };
  static constexpr int MOST = 40, KINDS = 32;
  Outcome outcome;
  std::array<Choice, MOST> choices;
  int count;
  float home;                        // the least health the home had, of 1
  float minutes;                     // that it took
  float lastFoe;                     // the most seconds that the last one of a wave was alone
  int wave;                          // the last one
  std::array<int, KINDS> towers;     // that stood at the end, by kind
  std::array<double, KINDS> damage;  // by kind
};

class Battles {
 public:
  Battles(const Stage& stage, const Style& style, int number);
  ~Battles();
  Battles(const Battles&) = delete;
  Battles& operator=(const Battles&) = delete;

  std::span<const Report> Reports() const { return {_reports, _count}; }
  int Count(Outcome what) const;
  int Failures() const { return Count(Hung) + Count(Crashed) + Count(Complained); }

 private:
  const std::size_t _count;
  Report* const _reports;
};

int InHundred(double part, double all);
}  // namespace Arena
