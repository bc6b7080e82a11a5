#pragma once
#include "battle/board/BattleMap.h"

// How a road piece joins the open end of a road. Its near connector lies on the road's last cell, its first cell on
// the open end, and its far connector becomes the new open end. The board must have been read without the piece.
struct RoadPlacement {
  int offset = 0;   // anchor of the turned shape
  int rotType = 0;  // quarter turns
  bool operator==(const RoadPlacement&) const = default;
};

// A turned shape on this anchor joins exactly one road, and lies on nothing else.
bool CheckOutValid(const BattleMap& map, const Shape& turned, int offset);

// The road would begin so close to the home that whoever climbs out bites at once, however long it is.
bool EndsAtHome(const BattleMap& map, const Shape& turned, int offset);

// Every placement of a piece on the board, one for each anchor.
std::vector<RoadPlacement> GetDefaultIndexList(const BattleMap& map, const Shape& shape);
inline bool CheckCanSet(const BattleMap& map, const Shape& shape) { return !GetDefaultIndexList(map, shape).empty(); }

// Best first: the end nearest to where the piece is, then the longest way straight on. Those that end at the home are
// last.
void SortPlacements(const BattleMap& map, const Shape& shape, glm::vec2 pos, std::vector<RoadPlacement>& placements);
