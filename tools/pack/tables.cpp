// content/tables/NAME.csv and content/texts/*.csv -> table/cfg_NAME, in the order and form of the records in
// src/config/; then all that the tables, texts and levels say is checked against each other.
#include <sstream>

#include "battle/board/LayoutCheck.h"
#include "config/ConfigLoader.h"
#include "config/Texts.h"
#include "engine/Json.h"
#include "pack/checks/checks.h"

// content/pending.txt names what tables may refer to before it exists, a line each: Template eff_heal
static void ReadPending(Packer& packer) {
  const std::string file = "pending.txt";
  if (!std::filesystem::exists(packer.content / file)) return;
  std::istringstream text(packer.Read(file));
  std::string line;
  for (int number = 1; std::getline(text, line); ++number) {
    if (line.empty() || line.starts_with('#')) continue;
    const std::size_t blank = line.find(' ');
    if (blank == line.npos)
      packer.Report({file, number, 1}, "needs a kind and a name");
    else
      packer.Await(line.substr(0, blank), line.substr(blank + 1), {file, number, 1});
  }
}

// content/layouts/**/NAME.json -> layout/NAME
static Boards PackLayouts(Packer& packer) {
  Boards boards;
  for (const std::string& file : packer.Files("layouts", ".json")) {
    const std::string text = packer.Read(file);
    if (const std::size_t wrong = FindJsonError(text); wrong != text.npos) {
      packer.Report(PlaceIn(file, text, wrong), "this is no JSON");
      continue;
    }
    const auto layout = FromJson<BattleMapData>(text);
    if (!layout) {
      packer.Report({file}, "a layout holds buildings, raids and heroIndex");
      continue;
    }
    for (std::string& reason : CheckLayout(*layout, BuildingConfig::GetList()))
      packer.Report({file}, std::move(reason));
    const std::string name = std::filesystem::path(file).stem().string();
    packer.Define("Layout", name);
    packer.Add({"layout/" + name, BytesOf(ToJson(*layout))});
    boards[name] = {*layout, ReadLayout(*layout, BuildingConfig::GetList())};
  }
  return boards;
}

void PackTables(Packer& packer) {
  ReadPending(packer);
  TableRows rows(packer);
  const auto files = packer.Files("tables", ".csv");
  std::set<std::string> unknown(files.begin(), files.end());
  for (TableBase* table : ConfigLoader::Tables()) {
    table->Clear();
    const std::string file = "tables/" + table->Name() + ".csv";
    if (unknown.erase(file)) rows.Read(*table, file);
    if (table == &LanguageConfig::Instance())
      for (const std::string& texts : packer.Files("texts", ".csv")) rows.Read(*table, texts);
    rows.Finish(*table);
    packer.Add({"table/" + table->Asset(), table->Bytes()});
  }
  for (const std::string& file : unknown) packer.Report({file}, "there is no such table");

  const Boards boards = PackLayouts(packer);
  CheckLists(rows);
  CheckTexts(rows);
  CheckFight(rows);
  CheckLevels(rows, boards);
  CheckGrowth(rows);
  CheckGuide(rows);
  CheckCode(packer, rows);
}

int DumpTable(std::string_view name, const std::string& pack) {
  if (const std::string problem = GamePack().Open(pack); !problem.empty()) {
    fmt::print(stderr, "{}\n", problem);
    return 1;
  }
  std::string names;
  for (TableBase* table : ConfigLoader::Tables()) {
    names += " " + table->Name();
    if (table->Name() != name) continue;
    table->Load();
    fmt::print("{}", WriteTable(*table));
    return table->IsLoad() ? 0 : 1;
  }
  fmt::print(stderr, "there is no table \"{}\", only{}\n", name, names);
  return 1;
}
