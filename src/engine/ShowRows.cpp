#include "engine/ShowRows.h"

#include <fmt/format.h>

namespace {
Object* RowAfter(const Object& last) {
  const auto& all = last.Parent()->Children();
  for (auto next = std::find(all.begin(), all.end(), &last) + 1; next != all.end() && (*next)->isRow; ++next)
    if (!(*next)->IsDestroyed()) return *next;
  return nullptr;
}
}  // namespace

Object* detail::TakeRow(const Object& sample, const Object& last, int index) {
  Object* row = RowAfter(last);
  if (!row) {
    row = sample.Clone();
    row->isRow = true;
    row->SetSiblingIndex(last.SiblingIndex() + 1);
  }
  row->SetName(fmt::format("{}_{}", sample.Name(), index));
  row->SetActive(true);
  return row;
}

void detail::HideRowsAfter(const Object& last) {
  for (Object* row = RowAfter(last); row; row = RowAfter(*row)) row->SetActive(false);
}
