#pragma once
// The room framework/: what every part of the game is made with: events, modules and their saved values, states,
// timers, the calendar, texts, sounds, windows, effects.

#include "engine/Singleton.h"
#include "framework/GameEvents.h"

// The global events that one module or window hears, at most one handler for each.
class Listeners {
 public:
  // Ignored if there is a handler already: whoever starts twice listens once.
  template <EGameEvent id, class F>
  void AddListener(F handler) {
    if (const Life* life = Claim(id)) GlobalEvent::AddEvent<id>(*life, std::move(handler));
  }
  void RemoveListener(EGameEvent id);
  void RemoveAllListener() { _lives.clear(); }

 private:
  const Life* Claim(EGameEvent id);
  std::vector<std::pair<EGameEvent, std::unique_ptr<Life>>> _lives;
};

class IDataBase {
 public:
  virtual ~IDataBase() = default;
  virtual void Init() {}      // once, when the module is first asked for
  virtual void InitData() {}  // a step of the start
};

// Defined by EXPORT_MODULE, which ends a module's own file: nobody else compiles what modules are made of.
template <class T>
std::shared_ptr<T> MakeModule();
#define EXPORT_MODULE(T)               \
  template <>                          \
  std::shared_ptr<T> MakeModule<T>() { \
    return std::make_shared<T>();      \
  }

// What a player owns, one module for each kind: saved values and the rules to change them.
//
//   class BagModule final : public DataBase<BagModule> { ... SerializeDouble coin{"BagModule.Coin"}; };
//
// What was paid or earned by an ad is granted by a task on the module's life, since a window may close.
template <class T>
class DataBase : public IDataBase, public Listeners {
 public:
  // Init runs when the module is known already, so modules may reach each other in it, also one that has only begun.
  static T& Instance() {
    if (!_instance) {
      auto made = MakeModule<T>();
      _instance = made.get();
      Singletons::Own(made);
      made->Init();
    }
    return *_instance;
  }
  ~DataBase() override {
    if (_instance == this) _instance = nullptr;
  }

  virtual void Dispose() { RemoveAllListener(); }

  Life life;

 private:
  inline static T* _instance = nullptr;
};
