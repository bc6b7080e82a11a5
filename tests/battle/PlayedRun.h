#pragma once
#include "battle/core/BattleManager.h"
#include "config/Enums.h"
#include "tests/support/Game.h"

class ActorTower;

// A run as a player begins it and goes on with it, in the real level: for what has to be true in his third wave as in
// the first, after a merge, and after a kill. What a single hit does is easier to see in a Fight.
//
//   PlayedRun run(16);
//   run.Build(5);
//   run.BeginWave();
//   run.Take({1010501});
//   run.EndWave();
//   run.Kill();
class PlayedRun {
 public:
  // He has won all levels before it and has plenty of everything; `learn` is what he did with that.
  explicit PlayedRun(int level, const std::function<void()>& learn = {}, EBattleType type = EBattleType::Main);
  ~PlayedRun();

  Game game;

  // The system ends the game, and he comes back to his run.
  void Kill();
  // A fight that goes on until it is ended, against those only whom the test sends.
  static void BeginWave();
  void EndWave();
  static void Take(const std::vector<int>& cards);
  // A tower of that kind, where a tap would put it.
  static ActorTower& Build(int kind, int quality = 1);

 private:
  void Begin();

  EBattleType _type;
  int _level;
};
