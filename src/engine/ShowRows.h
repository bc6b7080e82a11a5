#pragma once
#include "engine/Object.h"

// A few rows out of one row of the template, which itself stays hidden:
//
//   ShowRows(_rewardTemp, rewards, [](RewardItemView& row, const RewardShow& reward) { row.Show(reward); });
//
// Rows are kept for the next time. They follow the first one and are called after it: reward_0, reward_1 ...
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

Object* TakeRow(Object& sample, int index);
void HideRowsFrom(Object& sample, int index);
}  // namespace detail

// `fill` takes the row and the item, and the item's number if it wants it.
template <class Row, class Items, class F>
void ShowRows(const Bound<Row>& sample, Items&& items, F fill) {
  Object* first;
  if constexpr (std::is_same_v<Row, Object>)
    first = sample.target;
  else
    first = sample->object;
  int index = 0;
  for (auto&& item : items) {
    Row& row = *detail::AsRow<Row>(*detail::TakeRow(*first, index));
    if constexpr (std::is_invocable_v<F, Row&, decltype(item), int>)
      fill(row, item, index);
    else
      fill(row, item);
    ++index;
  }
  detail::HideRowsFrom(*first, index);
}
