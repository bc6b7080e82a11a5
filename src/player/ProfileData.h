#pragma once
#include "config/Enums.h"
#include "engine/OrderedMap.h"

// What others may know of a player: who he is, how far he has come in one mode, and who helps him.
struct ProfileData {
  std::string ID, Name;
  int HeadId = 0, FrameId = 0;
  int VipLevel = -1;            // -1: not open yet
  int TopWave = 0;              // number of the level x 100 + its best wave
  int Star = 0;                 // of the whole mode
  OrderedMap<int, int> Heroes;  // with their levels
  std::vector<int> Skills;
  OrderedMap<int, int> Towers;
  FIELDS(ID, Name, HeadId, FrameId, VipLevel, TopWave, Star, Heroes, Skills, Towers)

  static ProfileData GenerateSelfData(ELevelMode mode, int level);  // the player's own
};
