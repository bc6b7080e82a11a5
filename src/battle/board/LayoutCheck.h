#pragma once
#include "battle/board/BattleMap.h"
#include "battle/board/MapData.h"
#include "config/Towers.h"

// Why a level cannot be played, in sentences for whoever designed it; empty if it can. `rows` are all buildings of the
// game: the road pieces among them are what a player may be offered.
std::vector<std::string> CheckLayout(const BattleMapData& layout, std::span<const BuildingCfg> rows);

// The board of a layout, as it is when the level begins.
BattleMap ReadLayout(const BattleMapData& layout, std::span<const BuildingCfg> rows);

// The board as text, a line for each row: # home, = road, O open end, + place for a tower, T tower, X obstacle,
// ? road that leads nowhere, . grass.
std::string DrawBoard(const BattleMap& map);
