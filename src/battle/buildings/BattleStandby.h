#pragma once
#include "battle/buildings/BattleStorage.h"

class ActorBuilding;
enum class EBattleState;

// The tray below the board: what is on offer lies in its slots until the player takes it, and at its end is the
// storage slot.
//
// On the screen it stays where it is, on every phone, but what lies on it is part of the board: both go along with the
// camera by themselves. What the player holds keeps its slot until he puts it down elsewhere.
class BattleStandby final : public Component {
 public:
  Bound<Sprite> sprPlatform, sprFade;  // the latter in the colour of the ground
  Bound<Object> slot;  // copied as building_1 and so on; it says whom a tower reaches, and whether it would help now
  Bound<BattleStorage> storage;
  FIELDS_OF(Component, sprPlatform, sprFade, slot, storage)

  static BattleStandby& Instance();
  void OnBattleState(EBattleState state);
  bool IsShown() const { return object->IsActiveSelf(); }

  void Add(ActorBuilding& building, int index = -1);  // -1: after the last one
  void Deal(ActorBuilding& building, int index);      // a new one, which grows where it lies
  void Remove(ActorBuilding& building);
  void KeepStill();                   // for a moment, in which the player looks at what he merged
  int GetIndex(glm::vec2 pos) const;  // the slot of something that is put down there
  bool CheckInStandby(glm::vec2 pos) const;
  float HeightAbove(glm::vec2 pos) const;  // 0 from its middle line down, 1 from its upper edge up

  void SetStorage(ActorBuilding* building);
  bool InStorageArea(glm::vec2 pos) const { return IsShown() && storage->InArea(pos); }

  void OnCreated() override;
  void OnLateFrame() override;
  void OnBeginDrag(const PointerEvent&) override {}  // the ground behind it stays where it is

 private:
  // A building and its way to where it lies, in the tray's own space.
  struct Seat {
    ActorBuilding* building = nullptr;
    glm::vec2 from{0, 0}, to{0, 0};
    float scale = 0, way = 0;  // as it set out, and how much of the way is done; below 0 it still waits
  };
  void FollowCamera();
  void ShowSlots();
  void ShowMarks(Object& slot, const ActorBuilding* building);
  void Rest(Seat& seat, glm::vec2 to, glm::vec2 room);
  glm::vec2 SlotPos(std::size_t index) const;
  glm::vec2 SlotSize() const;

  std::vector<Seat> _seats;  // from left to right
  double _stillUntil = 0;
  Seat _stored;
  std::vector<Object*> _slots, _roads;  // the latter lie where road pieces do, as road_1 and so on
};
