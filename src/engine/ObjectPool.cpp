#include "engine/ObjectPool.h"

#include <map>

#include "engine/Template.h"
#include "engine/Time.h"

namespace {
struct Parked {
  Ref<Object> object;
  double since = 0;
};
struct Pool {
  Ref<Object> root;  // parked objects lie below it
  std::map<std::string, std::vector<Parked>, std::less<>> parked;
};
Pool& All() {
  static auto& pool = *new Pool;
  return pool;
}

Object* Root() {
  if (!All().root) {
    All().root = Scene::Make("ObjectPool");
    All().root->SetActive(false);
  }
  return All().root.Get();
}
}  // namespace

Object* ObjectPool::Get(std::string_view name, Object* parent, float scale, bool startActive) {
  Object* object = nullptr;
  if (const auto found = All().parked.find(name); found != All().parked.end())
    while (!object && !found->second.empty()) {
      object = found->second.back().object.Get();  // absent if the scene was cleared
      found->second.pop_back();
    }
  if (object) {
    object->position = {0, 0};
    object->SetParent(parent);
  } else {
    object = Instantiate(name, parent);
    if (!object) return nullptr;
  }
  object->scale = {scale, scale};
  object->SetActive(startActive);
  return object;
}

void ObjectPool::Release(Object* object) {
  if (!object || object->IsDestroyed() || object->Parent() == Root()) return;
  object->EndLives();
  object->SetActive(false);
  object->SetParent(Root());
  const auto found = All().parked.find(object->Name());
  (found == All().parked.end() ? All().parked[object->Name()] : found->second).push_back({object, GameTime::Now()});
}

void ObjectPool::ClearIdle(double since) {
  for (auto& [name, objects] : All().parked)
    std::erase_if(objects, [since](const Parked& parked) {  // the oldest lie at the bottom
      const bool isOver = parked.since < since;
      if (isOver && parked.object) parked.object->Destroy();
      return isOver;
    });
}
void ObjectPool::ClearAll() {
  ClearIdle(INFINITY);
  All().parked.clear();
}
