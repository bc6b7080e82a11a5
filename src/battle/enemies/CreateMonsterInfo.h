#pragma once
#include "player/Attribute.h"
#include "player/RewardShow.h"

// One monster that is going to come.
struct CreateMonsterInfo {
  int ID = 0;             // MonsterCfg
  int Line = -1;          // its road, or its side hole; -1 if no wave sends it
  int BoxType = -1;       // how the box of a dragon's segment looks; below 0: it has none
  int Arg = 0;            // the segment a dragon's node belongs to
  float Exp = 0;          // Sparks it drops
  double InitHp = 0;      // above 0 in place of full health
  bool IfSpeech = false;  // says something when it comes
  bool IsRaid = false;    // straight over the grass
  std::vector<RewardShow> BoxReward;
  Attribute AddAttr;

  void AddReward(int id, int num);  // but no tickets, which the run keeps to itself
};
