#pragma once
#include <algorithm>
#include <initializer_list>
#include <unordered_map>
#include <utility>
#include <vector>

// A map that is walked in the order in which keys were first added. Erasing keeps that order.
template <class K, class V>
class OrderedMap {
 public:
  using Entry = std::pair<K, V>;

  OrderedMap() = default;
  OrderedMap(std::initializer_list<Entry> entries) {
    for (const auto& [key, value] : entries) (*this)[key] = value;
  }

  auto begin() { return _entries.begin(); }
  auto end() { return _entries.end(); }
  auto begin() const { return _entries.begin(); }
  auto end() const { return _entries.end(); }
  std::size_t size() const { return _entries.size(); }
  bool empty() const { return _entries.empty(); }

  V* Find(const K& key) {
    std::size_t at = IndexOf(key);
    return at < _entries.size() ? &_entries[at].second : nullptr;
  }
  const V* Find(const K& key) const { return const_cast<OrderedMap*>(this)->Find(key); }
  bool Contains(const K& key) const { return Find(key) != nullptr; }

  V& operator[](const K& key) {
    if (_index.empty()) {
      if (V* value = Find(key)) return *value;
      if (_entries.size() >= SMALL) Reindex();
    }
    if (!_index.empty())
      if (const auto [found, isNew] = _index.try_emplace(key, _entries.size()); !isNew)
        return _entries[found->second].second;
    return _entries.emplace_back(key, V{}).second;
  }
  bool Erase(const K& key) {
    std::size_t at = IndexOf(key);
    if (at >= _entries.size()) return false;
    _entries.erase(_entries.begin() + static_cast<std::ptrdiff_t>(at));
    if (!_index.empty()) Reindex();
    return true;
  }
  void clear() {
    _entries.clear();
    _index.clear();
  }
  bool operator==(const OrderedMap& other) const { return _entries == other._entries; }

 private:
  static constexpr std::size_t SMALL = 16;  // below this a plain search is faster than a hash

  std::size_t IndexOf(const K& key) const {
    if (!_index.empty()) {
      auto found = _index.find(key);
      return found == _index.end() ? _entries.size() : found->second;
    }
    auto found = std::find_if(_entries.begin(), _entries.end(), [&](const Entry& e) { return e.first == key; });
    return static_cast<std::size_t>(found - _entries.begin());
  }
  void Reindex() {
    _index.clear();
    for (std::size_t i = 0; i < _entries.size(); ++i) _index[_entries[i].first] = i;
  }

  std::vector<Entry> _entries;
  std::unordered_map<K, std::size_t> _index;
};
