#include "ui/parts/AttrList.h"

#include "config/Skills.h"
#include "engine/ShowRows.h"

void AttrList::Refresh(const Attributes& now, const Attributes& next, int max) {
  std::vector<std::pair<const AttributeCfg*, float>> lines;
  for (const auto& [type, value] : now) {
    const AttributeCfg* row = AttributeConfig::Get(type);
    if (row && !row->NamePlus.empty() && (max <= 0 || std::ssize(lines) < max)) lines.emplace_back(row, value);
  }
  ShowRows(attrItem, lines, [&next](AttrItem& item, const std::pair<const AttributeCfg*, float>& line) {
    const float* grown = next.Find(line.first->ID);
    item.Show(*line.first, line.second, grown ? *grown : line.second);
  });
}
EXPORT_CLASS(AttrList)
