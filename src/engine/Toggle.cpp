/*
 * Switches toggles in two passes: SetOn and AllOff first settle state and look of all toggles
 * concerned, then Notify tells their handlers. A group keeps no list; members are looked up in the
 * object tree each time, so they need no registration.
 */
#include "engine/Toggle.h"

#include "engine/Button.h"

void Toggle::OnCreated() {
  ClickAnim::AddTo(*object);
  if (!interactable) object->grey = 1;
  ShowLook();
}
void Toggle::ShowLook() {
  if (ObjOn) ObjOn->SetActive(on);
  if (ObjOff) ObjOff->SetActive(!on);
}
void Toggle::SetInteractable(bool value) {
  if (interactable == value) return;
  interactable = value;
  object->grey = value ? 0 : 1;
}
ToggleGroup* Toggle::Group() const { return object->Parent() ? object->Parent()->GetAbove<ToggleGroup>() : nullptr; }

void Toggle::SetOn(bool value, bool notify) {
  if (on == value) return;
  std::vector<Toggle*> changed;
  // Switching on takes along whatever is on in the group; switching off concerns this one alone.
  // This one is added last, so the others' handlers run first.
  if (ToggleGroup* group = value ? Group() : nullptr)
    for (Toggle* other : group->Toggles())
      if (other->on) changed.push_back(other);
  changed.push_back(this);
  for (Toggle* toggle : changed) {
    toggle->on = !toggle->on;
    toggle->ShowLook();
  }
  if (notify) Notify(changed);
}

// A handler may switch again; who then is back where he was heard of it already.
void Toggle::Notify(const std::vector<Toggle*>& changed) {
  std::vector<std::pair<Ref<Toggle>, bool>> all;
  for (Toggle* toggle : changed) all.emplace_back(toggle, toggle->on);
  for (auto& [toggle, state] : all) {
    if (!toggle || toggle->on != state) continue;
    toggle->change({.on = state});
    toggle->changed(state);
  }
}

void Toggle::OnPointerClick(const PointerEvent&) {
  if (!interactable) return;
  ToggleGroup* group = Group();
  // In a group the toggle that is on stays on when touched, unless allowOff is set.
  if (!on || !group || group->allowOff) SetOn(!on);
  PlayControlSound(sound);
}

std::vector<Toggle*> ToggleGroup::Toggles() const {
  std::vector<Toggle*> all;
  for (Object* child : object->Children()) child->CollectBelow(all);
  // A toggle below a nested group belongs to that nearer one.
  std::erase_if(all, [this](const Toggle* toggle) { return toggle->Group() != this; });
  return all;
}
Toggle* ToggleGroup::On() const {
  for (Toggle* toggle : Toggles())
    if (toggle->on) return toggle;
  return nullptr;
}
void ToggleGroup::AllOff(bool notify) {
  std::vector<Toggle*> changed = Toggles();
  std::erase_if(changed, [](const Toggle* toggle) { return !toggle->on; });
  for (Toggle* toggle : changed) {
    toggle->on = false;
    toggle->ShowLook();
  }
  if (notify) Toggle::Notify(changed);
}

EXPORT_CLASS(Toggle)
EXPORT_CLASS(ToggleGroup)
