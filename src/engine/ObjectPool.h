#pragma once
#include <string_view>

#include "engine/Log.h"
#include "engine/Object.h"

// Objects of a battle that are used again: actors, bullets, areas, effects of buffs. What leaves the battle is parked
// under the name of its template and handed out at the next request.
class ObjectPool {
 public:
  // There when the call returns; nullptr, and a line in the log, without such a template.
  static Object* Get(std::string_view name, Object* parent, float scale = 1, bool startActive = true);
  // The component of that object; without one the object goes back.
  template <class T>
  static T* Get(std::string_view name, Object* parent, float scale = 1, bool startActive = true);
  // Parks one, so that the first is there as fast as all others.
  static void PreLoad(std::string_view name) { Release(Get(name, Scene::Root(), 1, false)); }
  static void Release(Object* object);  // ends all that refers to it or runs on it
  static void ClearIdle(double since);  // those that nobody has used since that game time
  static void ClearAll();
};

template <class T>
T* ObjectPool::Get(std::string_view name, Object* parent, float scale, bool startActive) {
  Object* object = Get(name, parent, scale, startActive);
  T* component = object ? object->Get<T>() : nullptr;
  if (object && !component) {
    Log::Error("{0} has no {1}", name, detail::NameOf<T>());
    Release(object);
  }
  return component;
}
