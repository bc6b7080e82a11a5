#pragma once
#include <cstddef>
#include <vector>

// What a player may look at before and during a battle.

enum class EPreviewType { Tower = 0, Monster = 1 };

// Kinds of enemies of the running battle, by MonsterInfoCfg, the weakest first.
std::vector<int> GetLevelMonsters();

// The tutorial points at the list of those who come next, and then speaks itself about what that opens.
bool IsListStep();

// Where each of them stands in the preview of a level: the kind for each place, 0 for nobody.
//   0 and 1   whoever stands in front of all (50000 to 59999)
//   2         the boss
//   2 to 10   the others, the strongest first
//   from 11   flyers; those without a place there stand with the others
std::vector<int> PlaceMonsters(std::vector<int> kinds, std::size_t places);
