#pragma once
#include <utility>
#include <vector>

#include "engine/Life.h"

class ActorBase;
namespace detail {
using ActorBuffer = std::vector<Ref<ActorBase>>;
ActorBuffer* TakeActorBuffer();
void ReturnActorBuffer(ActorBuffer* buffer);
}  // namespace detail

// What a search found. Whoever is gone by the time a loop reaches him is left out, so that the loop may hurt, remove
// and create actors. Lists share their memory: a search allocates nothing.
//
//   for (ActorEnemyBase* enemy : BattleManager::Actors().enemies.InArea(pos, radius, types)) enemy->OnHurt(hit);
template <class T>
class ActorList {
 public:
  ActorList() : _buffer(detail::TakeActorBuffer()) {}
  ActorList(ActorList&& other) noexcept : _buffer(std::exchange(other._buffer, nullptr)) {}
  ~ActorList() {
    if (_buffer) detail::ReturnActorBuffer(_buffer);
  }
  ActorList& operator=(ActorList&& other) noexcept {
    std::swap(_buffer, other._buffer);
    return *this;
  }

  void Add(T& actor) { _buffer->push_back(&actor); }
  template <class U>
  void Add(const ActorList<U>& others) {
    for (U* actor : others) Add(*actor);
  }
  int Count() const { return static_cast<int>(_buffer->size()); }  // as found
  bool Empty() const { return _buffer->empty(); }
  T* operator[](int i) const { return static_cast<T*>((*_buffer)[static_cast<std::size_t>(i)].Get()); }  // may be gone

  class Iterator {
   public:
    Iterator(const ActorList& list, int at) : _list(list), _at(at) { Skip(); }
    T* operator*() const { return _list[_at]; }
    Iterator& operator++() {
      ++_at;
      Skip();
      return *this;
    }
    bool operator!=(const Iterator& other) const { return _at != other._at; }

   private:
    void Skip() {
      while (_at < _list.Count() && !_list[_at]) ++_at;
    }
    const ActorList& _list;
    int _at;
  };
  Iterator begin() const { return {*this, 0}; }
  Iterator end() const { return {*this, Count()}; }

 private:
  detail::ActorBuffer* _buffer;
};
