#pragma once
#include "engine/Object.h"

// A few rows out of one row of the template, which itself stays hidden:
//
//   ShowRows(rewardTemp, rewards);  // calls Show(reward) of each row
//   ShowRows(textTemp, lines, [](Text& row, const std::string& line) { row.SetText(line); });
//
// Rows are kept for the next time and follow the first one. They are called after it, reward_0, reward_1 ..., until
// somebody names them otherwise.
namespace detail {
template <class F>
struct RowOf : RowOf<decltype(&F::operator())> {};
template <class C, class R, class Row, class... A>
struct RowOf<R (C::*)(Row&, A...) const> {
  using Type = Row;
};
template <class C, class R, class Row, class... A>
struct RowOf<R (C::*)(Row&, A...)> {
  using Type = Row;
};
template <class R, class Row, class... A>
struct RowOf<R (*)(Row&, A...)> {
  using Type = Row;
};
template <class Row>
Row* AsRow(Object& object) {
  if constexpr (std::is_same_v<Row, Object>)
    return &object;
  else
    return object.Get<Row>();
}

Object* TakeRow(const Object& sample, const Object& last, int index);
void HideRowsAfter(const Object& last);
}  // namespace detail

// `fill` takes the row and the item, and the item's number if it wants it. Answers the rows that are shown.
template <class Row, class Items, class F>
std::vector<Row*> ShowRows(const Bound<Row>& sample, Items&& items, F fill) {
  Object* first;
  if constexpr (std::is_same_v<Row, Object>)
    first = sample.target;
  else
    first = sample->object;
  first->SetActive(false);
  Object* last = first;
  std::vector<Row*> rows;
  int index = 0;
  for (auto&& item : items) {
    last = detail::TakeRow(*first, *last, index);
    Row& row = *detail::AsRow<Row>(*last);
    if constexpr (std::is_invocable_v<F, Row&, decltype(item), int>)
      fill(row, item, index);
    else
      fill(row, item);
    rows.push_back(&row);
    ++index;
  }
  detail::HideRowsAfter(*last);
  return rows;
}
template <class Row, class Items>
std::vector<Row*> ShowRows(const Bound<Row>& sample, Items&& items) {
  return ShowRows(sample, items, [](Row& row, const auto& item) { row.Show(item); });
}
