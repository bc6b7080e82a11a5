#pragma once
#include <algorithm>
#include <cstdint>
#include <functional>
#include <vector>

// Everything that may be called back later is tied to a Life: references, event handlers, tasks, tweens.
// End() cuts them all at once, in constant time: they find their token out of date.
class Life {
 public:
  struct Token {
    std::uint32_t slot = 0, generation = 0;
    bool Alive() const { return Life::Generation(slot) == generation; }
    bool operator==(const Token&) const = default;
  };

  Life();
  ~Life();
  Life(const Life&) = delete;
  Life& operator=(const Life&) = delete;

  void End() { ++Generation(_slot); }
  Token Now() const { return {_slot, Generation(_slot)}; }

  // A life that lasts as long as the program.
  static const Life& Forever();

 private:
  static std::uint32_t& Generation(std::uint32_t slot) { return _generations[slot]; }
  static std::uint32_t* _generations;  // slot 0 belongs to nobody and is never alive
  std::uint32_t _slot;
};

// A reference that reads as absent once its target is destroyed or handed out anew.
template <class T>
class Ref {
 public:
  Ref(T* target = nullptr) : _target(target), _life(target ? target->life.Now() : Life::Token{}) {}
  T* Get() const { return _target && _life.Alive() ? _target : nullptr; }
  T* operator->() const { return Get(); }
  explicit operator bool() const { return Get() != nullptr; }
  friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }

 private:
  T* _target;
  Life::Token _life;
};

// Numbers that add up, each as long as its Life.
class Sum {
 public:
  void Add(const Life& reason, float value) {
    std::erase_if(_parts, [](const Part& old) { return !old.life.Alive(); });
    _parts.push_back({reason.Now(), value});
  }
  void Clear() { _parts.clear(); }
  float Total() const {
    float total = 0;
    for (const Part& part : _parts)
      if (part.life.Alive()) total += part.value;
    return total;
  }

 private:
  struct Part {
    Life::Token life;
    float value;
  };
  std::vector<Part> _parts;
};

// Reasons to stand still, each as long as its Life. Who can be halted in several ways numbers them and has one list.
class Halt {
 public:
  void Add(const Life& reason, int way = 0) {
    std::erase_if(_reasons, [](const Reason& old) { return !old.life.Alive(); });
    _reasons.push_back({reason.Now(), way});
  }
  void Clear() { _reasons.clear(); }
  bool IsOn(int way = 0) const {
    for (const Reason& reason : _reasons)
      if (reason.way == way && reason.life.Alive()) return true;
    return false;
  }

 private:
  struct Reason {
    Life::Token life;
    int way;
  };
  std::vector<Reason> _reasons;
};
