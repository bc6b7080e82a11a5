#pragma once
#include "engine/Object.h"
#include "engine/Tween.h"

class Button;
class ScrollView;
enum class EAudio;

// What many do with objects of the tree. Most is one call of engine/Object.h.
namespace Util {
// ---- order and layers
// Everything with an order of its own keeps its distance from the others; the lowest that is active comes to `order`.
void SetRenderOrder(Object* object, int order, std::string_view sorting = "Default", std::string_view layer = "UI");
void SetUIOrder(Object* object, int order);
void SetUISkeleton(Object* object, int order);  // an actor or effect that the interface shows, also in a pause
void SetLayer(Object* object, std::string_view name);
void ChangeLayerMask(Object* object, std::string_view name);  // of all below it

// ---- effects
void SetParticleUnscale(Object* object, bool unscaled);
void ClearTrail(Object* object);
void RestartParticle(Object* object, bool unscaled);
void RestartSkeleton(Object* object, bool unscaled);  // once, even if it went on for ever
void RePlayEffect(Object* object, bool unscaled);

// ---- the tree
void SetParent(Object* object, Object* parent);         // at its place, as large as drawn
Object* Clone(const Object* object, std::string name);  // beside it
template <class T>
T* Clone(const T* component, std::string name, float scale = 1) {
  Object* copy = Clone(component->object, std::move(name));
  copy->scale = {scale, scale};
  copy->SetActive(true);
  return copy->Get<T>();
}
// The child with that number, made out of the sample if there are fewer. ShowRows does so for a whole list.
Object* GetCloneTransform(int index, Object* parent, const Object* sample);
template <class T>
T* GetCloneItem(int index, Object* parent, const T* sample, bool* isNew = nullptr) {
  if (isNew) *isNew = index >= std::ssize(parent->Children());
  return GetCloneTransform(index, parent, sample->object)->template Get<T>();
}
void HideTransform(Object* object);    // all its children
void DestroyChildren(Object* object);  // at the end of the frame
inline void ClearChild(Object* object) { DestroyChildren(object); }
inline Object* GetChildByName(const Object* parent, std::string_view name) { return parent->Find(name); }
// A child or path, else the first one below them; the parent itself if `useDefault` wants something at any rate.
Object* FindChild(Object* parent, std::string_view name, bool useDefault = false);
template <class T>
T* GetComponent(const Object* object) {  // its own, below it, above it
  T* found = object->GetBelow<T>();
  return found ? found : object->GetAbove<T>();
}
template <class T>
std::vector<T*> GetAllComponents(const Object* root) {
  std::vector<T*> all;
  root->CollectBelow(all);
  return all;
}

// ---- the interface
// It wobbles by so many degrees, rests that many seconds, and again.
Tween ShowPunchAnim(Object* object, float interval, float degrees);
Tween ScrollToTarget(const Object* item, ScrollView* scroll, float seconds);
inline glm::vec2 ConvertLocalPosToWorldPos(const Object* rect) { return rect->Middle(); }
void ForceRebuild(Object* rect);
void AddListener(Button* button, std::function<void()> action, EAudio sound);  // in place of what code added before
bool RectContainsPoint(const Object* rect, glm::vec2 screen);
std::string GetFirstClickWindow(glm::vec2 screen);  // the window under a finger
std::string GetWindowNameFromTransform(const Object* object);
}  // namespace Util
