#pragma once
#include "engine/Object.h"

class ActorBuilding;
class MergeLineView;

// The player's finger on a building. A tap puts an offer onto its best place, unlocks a building behind an ad or
// selects a tower that stands; a drag takes the building along, above the finger so that it is seen, until it is put
// down.
class ClickAndDragHandler final : public Component {
 public:
  static void Watch(const Life& battle);  // every tower and road piece that comes gets one
  static void PutDownAll();               // as if every finger was lifted, and the player content

  void OnCreated() override;
  void OnFrame() override;
  void OnDisabled() override;
  void OnPointerDown(const PointerEvent& event) override;
  void OnPointerUp(const PointerEvent& event) override;
  void OnPointerClick(const PointerEvent& event) override;
  void OnBeginDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent&) override { PutDown(); }

 private:
  void TakeUp(const PointerEvent& event);
  void Follow();
  void PutDown();
  bool JoinOthers();  // merges or trades places with whom it is held over, or has them make room
  void OnClick();
  void ShowPartners();  // with whom it would merge
  void ClearLine();

  ActorBuilding* _actorBuilding = nullptr;
  bool _isHeld = false, _isDragging = false;
  int _finger = 0;
  glm::vec2 _start{0, 0};  // of the finger, in the world ...
  glm::vec2 _grip{0, 0};   // ... and where it soon seems to have been
  float _lift = 0;         // 0 to 1
  std::vector<Ref<ActorBuilding>> _partners;
  std::vector<Ref<MergeLineView>> _listMergeLine;
  double _lastAdTime = -1e9;
};
