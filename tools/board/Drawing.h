#pragma once
#include <optional>
#include <string_view>

#include "battle/board/LayoutCheck.h"

// A layout out of a drawing with the signs of DrawBoard: # the home, = road, O the open end of a road. Besides, R is a
// side hole and H the place of the heroes. Roads are laid out of as few pieces as possible. Absent if no pieces make
// these roads.
std::optional<BattleMapData> LayoutFromDrawing(std::string_view drawing, std::span<const BuildingCfg> rows);

std::string DrawLayout(const BattleMapData& layout, std::span<const BuildingCfg> rows);

// The layout's file, a building a line.
std::string LayoutText(const BattleMapData& layout);

// How long the roads become, together, if a player lays pieces as they come until none fits.
int GrownLength(const BattleMapData& layout, std::span<const BuildingCfg> rows, unsigned seed);
