#pragma once
#include "engine/Event.h"
#include "engine/Object.h"

// Something that is on or off, with up to two looks of its own:
//
//   <Row ToggleGroup.allowOff="false">
//     <Toggle name="tab_hero" bind="tabs" on="true" change="OnTab" size="200 80">
//       <Image bind="ObjOn" sprite="common/tab_open"/> <Image bind="ObjOff" sprite="common/tab"/>
//
// Handlers hear of changes only, and when the first one runs every toggle of the group is already as it will be.
class Toggle : public Component {
 public:
  bool on = false;  // change it with SetOn
  ActionLink change;
  Signal<bool> changed;  // what code adds; runs after `change`
  SoundName sound = "click";
  bool interactable = true;  // change it with SetInteractable
  Maybe<Object> ObjOn, ObjOff;
  FIELDS_OF(Component, on, change, sound, interactable, ObjOn, ObjOff)

  void SetOn(bool value, bool notify = true);
  void SetInteractable(bool value);
  class ToggleGroup* Group() const;  // the nearest one above

  void OnCreated() override;
  void OnEnabled() override { ShowLook(); }
  void OnPointerClick(const PointerEvent& event) override;
  bool Catches(glm::vec2 point) const override { return object->Covers(point); }

 private:
  friend class ToggleGroup;
  void ShowLook();
  static void Notify(const std::vector<Toggle*>& changed);
};

// Of all toggles below it at most one is on.
class ToggleGroup final : public Component {
 public:
  bool allowOff = false;  // whether a touch may switch off the one that is on
  FIELDS_OF(Component, allowOff)

  std::vector<Toggle*> Toggles() const;
  Toggle* On() const;
  void AllOff(bool notify = true);
};
