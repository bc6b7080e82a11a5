#pragma once
#include "engine/Object.h"

class ActorBuilding;
enum class EBattleState;
struct Rect;

// What the player sees of the scene, and his fingers on the ground: they move the camera while he builds.
class BattleView final : public Component {
 public:
  static BattleView& Instance();

  void OnBattleState(EBattleState state);
  // Without a rectangle it frames all that is used; side holes are always seen.
  void SetCameraPos(EBattleState state, const Rect* view = nullptr);
  static Rect Seen();  // the part of the scene that no bars or panels cover
  std::vector<glm::vec2> sideHoles;
  void ShowGround();                              // how far a dragon has to go: all of it, then the board
  void OnOperateRoad(const ActorBuilding& road);  // shows what is used and the piece in the player's hand

  void OnCreated() override;
  void OnLateFrame() override;
  void OnPointerClick(const PointerEvent& event) override;
  void OnBeginDrag(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;

 private:
  bool CanScroll() const;  // the player builds and has no building in his hand
  static ActorBuilding* BuildingUnder(glm::vec2 screen);
  int _finger = 0;              // that moves it
  glm::vec2 _dragPrePos{0, 0};  // where that was, on the screen
  Ref<ActorBuilding> _dragged;  // lay below something else
  glm::vec2 _screen{0, 0};      // for which the board was framed
};
