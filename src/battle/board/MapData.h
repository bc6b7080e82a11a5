#pragma once
#include "battle/board/Grid.h"
#include "engine/Fields.h"

// The board as data: a level's layout, and later what stood there when the last wave began.
struct BattleBuildingData {
  int id = 0;         // BuildingCfg
  int index = 0;      // anchor cell
  int flagIndex = 0;  // cell of the rally flag
  int rotType = 0;    // quarter turns clockwise
  bool isLock = false;
  FIELDS(id, index, flagIndex, rotType, isLock)
  bool operator==(const BattleBuildingData&) const = default;
};

// A hole beside the roads. The k-th serves the k-th raid of a wave.
struct RaidHoleData {
  int ID = 0;              // BuildingCfg
  int PosX = 0, PosY = 0;  // thousandths of a unit
  int Cell() const { return GetGridIndexByPos(glm::vec2(PosX, PosY) * .001f); }
  FIELDS(ID, PosX, PosY)
  bool operator==(const RaidHoleData&) const = default;
};

struct BattleMapData {
  std::vector<BattleBuildingData> buildings;
  std::vector<RaidHoleData> raids;
  int heroIndex = 0;  // the heroes gather here; 0 is below the home
  FIELDS(buildings, raids, heroIndex)
  bool operator==(const BattleMapData&) const = default;
};
