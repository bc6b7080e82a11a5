#pragma once
#include "engine/Task.h"
#include "engine/Toggle.h"

class ActorTower;

// Merges equal towers by itself while the player builds and has it switched on: one pair after the other, for as long
// as there are any. Whatever new building comes sets it going again.
class AutoMergeController final : public Component {
 public:
  void OnToggle(bool on);

  void OnEnabled() override;
  FIELDS_OF(Component, toggle)
  ACTIONS(&AutoMergeController::OnToggle)

 private:
  void TryLater();
  void Try();
  Task<> Merge(Ref<ActorTower> from, Ref<ActorTower> to);

  Bound<Toggle> toggle;
  Life _next;  // of the attempt to come
  bool _isMerging = false;
};
