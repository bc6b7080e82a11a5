#pragma once
#include <algorithm>
#include <bit>
#include <cstdint>
#include <functional>
#include <initializer_list>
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
    if (_slots.empty()) {
      if (V* value = Find(key)) return *value;
      if (_entries.size() < SMALL) return _entries.emplace_back(key, V{}).second;
    }
    if (_entries.size() * 2 >= _slots.size()) Reindex();
    std::uint32_t& slot = _slots[SlotOf(key)];
    if (slot == 0) {
      _entries.emplace_back(key, V{});
      slot = static_cast<std::uint32_t>(_entries.size());
    }
    return _entries[slot - 1].second;
  }
  bool Erase(const K& key) {
    std::size_t at = IndexOf(key);
    if (at >= _entries.size()) return false;
    _entries.erase(_entries.begin() + static_cast<std::ptrdiff_t>(at));
    if (!_slots.empty()) Reindex();
    return true;
  }
  void clear() {
    _entries.clear();
    _slots.clear();
  }
  bool operator==(const OrderedMap& other) const { return _entries == other._entries; }

 private:
  static constexpr std::size_t SMALL = 16;  // below this a plain search is faster than a hash

  std::size_t IndexOf(const K& key) const {
    if (!_slots.empty()) {
      const std::uint32_t slot = _slots[SlotOf(key)];
      return slot ? slot - 1 : _entries.size();
    }
    auto found = std::find_if(_entries.begin(), _entries.end(), [&](const Entry& e) { return e.first == key; });
    return static_cast<std::size_t>(found - _entries.begin());
  }
  // Where the key's number is, or belongs.
  std::size_t SlotOf(const K& key) const {
    constexpr std::uint64_t SPREAD = 0x9E3779B97F4A7C15;  // many keys are numbers with a common factor
    std::size_t at = (std::hash<K>()(key) * SPREAD >> 32) % _slots.size();
    while (_slots[at] && !(_entries[_slots[at] - 1].first == key)) at = (at + 1) % _slots.size();
    return at;
  }
  void Reindex() {
    _slots.assign(std::bit_ceil(_entries.size() * 4 + 1), 0);
    for (std::size_t i = 0; i < _entries.size(); ++i)
      _slots[SlotOf(_entries[i].first)] = static_cast<std::uint32_t>(i + 1);
  }

  std::vector<Entry> _entries;
  std::vector<std::uint32_t> _slots;  // numbers of entries, from 1; 0 is free. As many as a power of two
};
