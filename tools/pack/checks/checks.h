#pragma once
#include "battle/board/BattleMap.h"
#include "battle/board/MapData.h"
#include "pack/TableRows.h"

// What no single cell can show. The tables are loaded; each problem is reported where it stands.

struct Board {
  BattleMapData layout;
  BattleMap map;
};
using Boards = std::map<std::string, Board, std::less<>>;  // by the name of their layout

// Ids and counts, like `2101:6 2102:4`, of which none is left out.
template <detail::Literal Separators, class T>
bool ArePairs(const ListText<Separators, T>& text) {
  const std::size_t pieces = SplitText(text, Separators.text[1]).size();
  return text.Pairs().size() * (Separators.text[1] == Separators.text[2] ? 2 : 1) == pieces;
}

constexpr char PAIRS[] = "an id and a count each, like 2101:6 2102:4";

void CheckLists(const TableRows& rows);  // lists of equal length, cells that must not be empty
void CheckTexts(const TableRows& rows);  // nine languages with the same placeholders, tags and numbers
void CheckFight(const TableRows& rows);  // buildings, towers, skills, buffs, cards
void CheckLevels(const TableRows& rows, const Boards& boards);
void CheckGrowth(const TableRows& rows);  // props, shop, unlocks, activities
void CheckGuide(const TableRows& rows);
void CheckCode(Packer& packer, const TableRows& rows);  // constants, and rows that the code names
