#pragma once
#include "battle/buildings/BattleStandby.h"
#include "engine/Renderer.h"

class ActorBuilding;
enum class EBattleState;

// The scene of the battles: the roots under which everything stands, and the camera. There is one, from the start of
// the game on; battles come and go beneath it. What lies on the cells is asked of BattleManager::Map().
//
// Its roots lie at the origin, so an actor's own position is its place in the world.
class BattleRoot final : public Component {
 public:
  Bound<Object> EffectRoot, ActorRoot, BuildingRoot;  // bullets, areas and effects; creatures; buildings
  Bound<Camera> sceneCamera;
  Bound<BattleStandby> Standby;
  Maybe<Sprite> sprMap;      // the ground; fingers on it move the camera while the player builds
  Maybe<Sprite> sprBelow;    // its reflection at the lower edge, behind the tray
  Maybe<Object> skillRange;  // where a skill will strike that is being aimed
  FIELDS_OF(Component, EffectRoot, ActorRoot, BuildingRoot, sceneCamera, Standby, sprMap, sprBelow, skillRange)

  static BattleRoot& Instance();  // made when somebody asks for it

  void LoadMap(std::string_view ground, Colour light = {});  // roads and plants lie in the same light
  std::string_view Ground() const { return sprMap ? std::string_view(sprMap->sprite) : std::string_view(); }
  void OnBattleState(EBattleState state);
  void ClearScene();  // bullets, areas and boxes go

  // ---- the camera. Without a rectangle it frames all that is used; side holes are always seen.
  void SetCameraPos(EBattleState state, const Rect* view = nullptr);
  void ShowGround();                              // how far a dragon has to go: all of it, then the board
  void OnOperateRoad(const ActorBuilding& road);  // shows what is used and the piece in the player's hand
  void ScrollCameraSize(float size);              // half the height of the view, as far as the ground reaches
  void Shake();                                   // in a fight
  void SetSkillRangePos(glm::vec2 pos, float scale);
  static glm::vec2 WorldPosToScreen(glm::vec2 world) { return Instance().sceneCamera->ToScreen(world); }
  static glm::vec2 ToInterface(glm::vec2 world);  // where windows see it
  static glm::vec2 ScreenToWorldPos(glm::vec2 screen) { return Instance().sceneCamera->ToWorld(screen); }

  // ---- the board's edges
  static bool InRect(glm::vec2 pos);
  static glm::vec2 ClampPos(glm::vec2 pos);
  static float GetHomeDistance(glm::vec2 pos);

  void OnCreated() override;
  void OnLateFrame() override;
  void OnPointerClick(const PointerEvent& event) override;
  void OnBeginDrag(const PointerEvent& event) override;
  void OnDrag(const PointerEvent& event) override;
  void OnEndDrag(const PointerEvent& event) override;

 private:
  Rect MapBounds() const;  // the camera shows nothing else
  void MoveCamera(glm::vec2 to, float size);
  void PlaceCamera(glm::vec2 at);
  bool CanScroll() const;  // the player builds and has no building in his hand
  static ActorBuilding* BuildingUnder(glm::vec2 screen);
  glm::vec2 _restingPos{0, 0};  // of the camera, between shakes
  glm::vec2 _dragPrePos{0, 0};  // of the finger that moves it, on the screen
  Ref<ActorBuilding> _dragged;  // lay below something else
  glm::vec2 _screen{0, 0};      // for which the board was framed
};
