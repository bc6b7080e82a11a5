#include "engine/ShowRows.h"

#include <fmt/format.h>

namespace {
Object* FindRow(const Object& sample, int index) {
  const std::string name = fmt::format("{}_{}", sample.Name(), index);
  for (Object* child : sample.Parent()->Children())
    if (child->Name() == name && !child->IsDestroyed()) return child;
  return nullptr;
}
}  // namespace

Object* detail::TakeRow(Object& sample, int index) {
  sample.SetActive(false);
  Object* row = FindRow(sample, index);
  if (!row) {
    row = sample.Clone();
    row->SetName(fmt::format("{}_{}", sample.Name(), index));
    row->SetSiblingIndex(sample.SiblingIndex() + 1 + index);
  }
  row->SetActive(true);
  return row;
}

void detail::HideRowsFrom(Object& sample, int index) {
  sample.SetActive(false);
  while (Object* row = FindRow(sample, index++)) row->SetActive(false);
}
