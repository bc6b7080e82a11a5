// content/strategy/*.csv -> strategy/android_max, enciphered with the build's own key
#include "config/Shop.h"
#include "engine/Json.h"
#include "pack/Csv.h"
#include "pack/Packer.h"
#include "services/strategy/Cipher.h"
#include "services/strategy/KVOAutoCheckout.h"
#include "services/strategy/KVOPStrategy.h"

using namespace Korvo;

namespace {
struct File {
  std::string_view name, list;
};
constexpr File FILES[] = {{"version", "VERSION"},        {"nodes", "OPSNODE"},  {"items", "OPSITEMLIST"},
                          {"events", "EVENTLIST"},       {"tests", "TESTLIST"}, {"levels", "LVLIST"},
                          {"notifications", "PUSHLIST"}, {"tokens", "AJLIST"}};

// Where each cell of a list stands, to tell its faults.
struct Sheet {
  std::string file;
  std::vector<CsvText> fields;
  std::vector<CsvRow> rows;

  Place PlaceOf(std::size_t row, std::string_view field) const {
    if (row >= rows.size()) return {file};
    for (std::size_t i = 0; i < fields.size() && i < rows[row].cells.size(); ++i)
      if (fields[i].text == field) return {file, rows[row].line, rows[row].cells[i].column};
    return {file, rows[row].line, 1};
  }
};

Sheet ReadSheet(Packer& packer, const std::string& file, const FieldRef& list) {
  int unclosed = 0;
  Sheet sheet{file, {}, ReadCsv(packer.Read(file), unclosed)};
  if (unclosed) packer.Report({file, unclosed, 1}, "a quote is not closed");
  if (sheet.rows.empty()) return sheet;
  sheet.fields = sheet.rows.front().cells;
  sheet.rows.erase(sheet.rows.begin());
  list.type->resize(list.value, sheet.rows.size());
  for (std::size_t row = 0; row < sheet.rows.size(); ++row) {
    const FieldRef record = list.type->item(list.value, row);
    const auto& cells = sheet.rows[row].cells;
    for (std::size_t i = 0; i < cells.size(); ++i) {
      const Place place{file, sheet.rows[row].line, cells[i].column};
      const FieldRef field =
          i < sheet.fields.size() ? FindField(*record.type, record.value, sheet.fields[i].text) : FieldRef{};
      if (!field.type)
        packer.Report(place, "stands in a column that nobody knows");
      else if (!cells[i].text.empty() && !FromText(field, cells[i].text))
        packer.Report(place, "\"" + cells[i].text + "\" does not fit");
    }
  }
  return sheet;
}
}  // namespace

void PackStrategy(Packer& packer) {
  KVOPStrategyModel strategy;
  std::map<std::string, Sheet, std::less<>> sheets;
  for (const File& file : FILES) {
    const std::string path = fmt::format("strategy/{}.csv", file.name);
    if (!std::filesystem::exists(packer.content / path)) continue;
    const FieldRef list = FindField(TypeOf<KVOPStrategyModel>::type, &strategy, file.list);
    sheets.emplace(file.list, ReadSheet(packer, path, list));
  }
  for (const StrategyFault& fault : KVOAutoCheckout::Check(strategy))
    packer.Report(sheets[fault.list].PlaceOf(fault.row, fault.field), fault.reason);

  // An ad that no row knows would never be shown.
  KVOPStrategy::Instance().Use(strategy);
  for (const RewardedVideoCfg& ad : RewardedVideoConfig::GetList())
    if (!KVOPStrategy::Instance().GetOPSNodeByName(ad.node))
      packer.Report({"strategy/nodes.csv"},
                    fmt::format("ad {} is shown at \"{}\", which no row names", ad.id, ad.node));
  packer.Add({KVOPStrategy::ASSET, BytesOf(Encrypt(ToJson(strategy), KVOPStrategy::Key()))});
}

int DumpStrategy(const std::string& pack) {
  const std::string problem = GamePack().Open(pack);
  const auto text = Decrypt(GamePack().FindText(KVOPStrategy::ASSET), KVOPStrategy::Key());
  if (text) fmt::print("{}\n", *text);
  if (!text) fmt::print(stderr, "{}\n", problem.empty() ? "its strategy was made with another key" : problem);
  return text ? 0 : 1;
}
