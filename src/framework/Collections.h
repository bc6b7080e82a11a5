#pragma once
#include <algorithm>
#include <map>
#include <ranges>
#include <vector>

#include "engine/Fields.h"
#include "engine/Recycle.h"

namespace Util {
template <std::ranges::forward_range Items, class T>
int IndexInArray(const T& item, const Items& array) {  // -1 without it
  const auto found = std::ranges::find(array, item);
  return found == std::ranges::end(array) ? -1
                                          : static_cast<int>(std::ranges::distance(std::ranges::begin(array), found));
}
template <std::ranges::forward_range Items, class T>
bool IfArrayContainsItem(const Items& array, const T& item) {
  return IndexInArray(item, array) >= 0;
}

// A member of a record by its name; an empty value if it has none of that name and type.
template <class T, class Record>
T GetDataValue(const Record& record, std::string_view name) {
  const FieldRef field = FindField(TypeOf<Record>::type, const_cast<Record*>(&record), name);
  return field.type == &TypeOf<T>::type ? field.template As<T>() : T{};
}

// For a moment, out of memory that is used again. It goes back by itself.
template <class T>
using PooledList = std::vector<T, Recycle::Allocator<T>>;
template <class K, class V>
using PooledDictionary = std::map<K, V, std::less<K>, Recycle::Allocator<std::pair<const K, V>>>;

template <std::ranges::input_range Items>
auto ToPooledList(Items&& sequence) {
  return PooledList<std::ranges::range_value_t<Items>>(std::ranges::begin(sequence), std::ranges::end(sequence));
}
template <std::ranges::input_range Items, class Key, class Value = std::identity>
auto ToPooledDictionary(Items&& sequence, Key key, Value value = {}) {  // of two with the same key the last one stays
  using Item = std::ranges::range_value_t<Items>;
  PooledDictionary<std::decay_t<std::invoke_result_t<Key, const Item&>>,
                   std::decay_t<std::invoke_result_t<Value, const Item&>>>
      all;
  for (const Item& item : sequence) all.insert_or_assign(std::invoke(key, item), std::invoke(value, item));
  return all;
}
}  // namespace Util
