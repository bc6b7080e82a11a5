#pragma once
#include <glm/geometric.hpp>

#include "battle/core/ActorBase.h"

// The live actors of one kind in the order in which they came, and the ids they go by.
template <class T>
class ActorRegistry {
 public:
  explicit ActorRegistry(EActorType kind) : _kind(static_cast<int>(kind)) {}

  // One that nobody has: the numbers of a kind are used again when they run out.
  int NewID() {
    do _last = _last % (INS_LEVEL - 1) + 1;
    while (Slot(_last));
    return _kind * INS_LEVEL + _last;
  }
  void Add(T& actor) {
    _list.push_back(&actor);
    Slot(actor.InsID() % INS_LEVEL) = &actor;
  }
  T* Find(int insID) const {
    const auto number = static_cast<std::size_t>(insID % INS_LEVEL);
    return insID / INS_LEVEL == _kind && number < _byNumber.size() ? _byNumber[number] : nullptr;
  }
  // Hides it, unless it did that itself.
  void Remove(T& actor) {
    const auto found = std::find(_list.begin(), _list.end(), &actor);
    if (found == _list.end()) return;
    _list.erase(found);
    (actor.IsShown() ? Slot(actor.InsID() % INS_LEVEL) : *std::find(_byNumber.begin(), _byNumber.end(), &actor)) =
        nullptr;
    if (actor.IsShown()) actor.Hide();
  }
  void Clear() {
    while (!_list.empty()) Remove(*_list.back());
  }
  // The nearest of those who fit and are further away than `least`: nobody on the very spot. Among equals the one who
  // came first.
  template <class F>
  T* FindNearest(glm::vec2 pos, float distance, F fits, float least = .001f) const {
    T* nearest = nullptr;
    for (T* actor : _list) {
      const float away = glm::distance(actor->WorldPos(), pos);
      if (away <= least || away >= distance || !fits(*actor)) continue;
      nearest = actor;
      distance = away;
    }
    return nearest;
  }
  std::span<T* const> All() const { return _list; }
  bool Empty() const { return _list.empty(); }

 private:
  T*& Slot(int number) {
    const auto at = static_cast<std::size_t>(number);
    if (at >= _byNumber.size()) _byNumber.resize(at + 1);
    return _byNumber[at];
  }

  const int _kind;
  int _last = 0;
  std::vector<T*> _list, _byNumber;
};
