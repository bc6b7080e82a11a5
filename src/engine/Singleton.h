#pragma once
#include <memory>

#include "engine/Object.h"

// Owns what was made on first use.
class Singletons {
 public:
  static void Own(std::shared_ptr<void> object);
  static void Clear();  // the newest first; for tests and a restart inside the same process
};

// The one object of a class, made when somebody asks for it: class ADManager : public Singleton<ADManager>
template <class T>
class Singleton {
 public:
  static T& Instance() {
    if (!_instance) [[unlikely]]
      Make();
    return static_cast<T&>(*_instance);
  }
  Singleton(const Singleton&) = delete;

 protected:
  // Known from here on, since what T makes may ask for it.
  Singleton() { _instance = this; }
  ~Singleton() {
    if (_instance == this) _instance = nullptr;
  }

 private:
  [[gnu::noinline]] static void Make() { Singletons::Own(std::make_shared<T>()); }
  inline static Singleton* _instance = nullptr;
};

// The same for a component. It gets an object of its own, named after the class, and a new one if that was destroyed.
template <class T>
class MonoSingleton : public Component {
 public:
  static T& Instance() {
    if (!_instance) _instance = Scene::Make(std::string(ClassOf<T>().name))->template Add<T>();
    return *_instance.Get();
  }

 private:
  inline static Ref<T> _instance;
};
