// Boards for level designers:
//   build/release/board content/layouts/level_3.json    draws a layout, says what is wrong with it and how far it grows
//   build/release/board drawing.txt > level_61.json     makes a layout out of a drawing, see docs/boards.md
#include <fmt/format.h>

#include <filesystem>
#include <fstream>
#include <sstream>

#include "board/Drawing.h"
#include "engine/Json.h"
#include "pack/TableRows.h"

namespace {
// How long the roads of a hundred players become, shortest first.
std::vector<int> Growth(const BattleMapData& layout, const std::vector<BuildingCfg>& rows) {
  std::vector<int> lengths;
  for (unsigned player = 0; player < 100; ++player) lengths.push_back(GrownLength(layout, rows, player));
  std::sort(lengths.begin(), lengths.end());
  return lengths;
}

int Fail(std::string_view text) {
  fmt::print(stderr, "{}\n", text);
  return 1;
}
}  // namespace

int main(int count, char** arguments) {
  if (count != 2) return Fail("board LAYOUT.json | DRAWING.txt");
  // The buildings as the tables have them now, whatever else is wrong with the content.
  Packer packer("content", "", "");
  TableRows(packer).Read(BuildingConfig::Instance(), "tables/Building.csv");
  const std::vector<BuildingCfg>& rows = BuildingConfig::GetList();
  if (rows.empty()) return Fail("content/tables/Building.csv has no rows; start this in the folder of the project");

  std::ostringstream text;
  text << std::ifstream(arguments[1]).rdbuf();
  bool isDrawing = !std::string_view(arguments[1]).ends_with(".json");
  auto layout = isDrawing ? LayoutFromDrawing(text.str(), rows) : FromJson<BattleMapData>(text.str());
  if (!layout) return Fail(isDrawing ? "no road pieces make these roads" : "this is no layout");

  auto reasons = CheckLayout(*layout, rows);
  std::string notes;
  for (const std::string& reason : reasons) notes += reason + '\n';
  BattleMap map = ReadLayout(*layout, rows);
  for (const CellList& road : map.RoadPath()) notes += fmt::format("a road of {} cells\n", road.Count());
  if (reasons.empty()) {
    auto lengths = Growth(*layout, rows);
    notes += fmt::format("grows to {} cells, for one player in ten only to {}\n", lengths[50], lengths[10]);
  }
  fmt::print(stderr, "{}{}", DrawLayout(*layout, rows), notes);
  if (isDrawing) fmt::print("{}", LayoutText(*layout));
  return reasons.empty() ? 0 : 1;
}
