#pragma once
#include "config/Enums.h"
#include "engine/BesideFrame.h"
#include "player/RankingData.h"

// The ranking of each mode as it came last. They are long, so they are read and stored beside the frames.
class RankingLists {
 public:
  using Rows = std::vector<RankingData>;

  RankingLists();                                    // begins to read
  std::shared_ptr<const Rows> Get(ELevelMode mode);  // never absent
  void Set(ELevelMode mode, Rows rows);

 private:
  using All = std::vector<std::shared_ptr<Rows>>;
  All& Lists();
  Task<> Save();

  Life _life;
  All _lists;
  StepsBeside _reading;  // uses them, so it ends first
};
