#pragma once
#include "engine/Image.h"

// The scene of the battles: the roots under which everything stands, and the camera, which BattleView moves. There is
// one, from the start of the game on; battles come and go beneath it. What lies on the cells is asked of
// BattleManager::Map().
//
// Its roots lie at the origin, so an actor's own position is its place in the world.
class BattleRoot final : public Component {
 public:
  Bound<Object> EffectRoot, ActorRoot, BuildingRoot;  // bullets, areas and effects; creatures; buildings
  Bound<Camera> sceneCamera;
  Maybe<Sprite> sprMap;              // the ground; fingers on it move the camera while the player builds
  Maybe<Sprite> sprAbove, sprBelow;  // its reflections at the edges, behind the bars and behind the tray
  Maybe<Object> skillRange;          // where a skill will strike that is being aimed
  FIELDS_OF(Component, EffectRoot, ActorRoot, BuildingRoot, sceneCamera, sprMap, sprAbove, sprBelow, skillRange)

  static BattleRoot& Instance();  // made when somebody asks for it

  void LoadMap(std::string_view ground, Colour light = {});  // roads and plants lie in the same light
  std::string_view Ground() const { return sprMap ? std::string_view(sprMap->sprite) : std::string_view(); }
  void HideMap();

  // ---- the camera
  Rect MapBounds() const;  // it shows nothing else
  // Its place nearest to `at` from which it does not, but for so much of what lies above.
  glm::vec2 Inside(glm::vec2 at, float size, float above = 0) const;
  void MoveCamera(glm::vec2 to, float size);
  void PlaceCamera(glm::vec2 at);
  void ScrollCameraSize(float size);  // half the height of the view, as far as the ground reaches
  void Shake();                       // in a fight
  void SetSkillRangePos(glm::vec2 pos, float scale);
  static glm::vec2 WorldPosToScreen(glm::vec2 world) { return Instance().sceneCamera->ToScreen(world); }
  static glm::vec2 ToInterface(glm::vec2 world);  // where windows see it
  static glm::vec2 ScreenToWorldPos(glm::vec2 screen) { return Instance().sceneCamera->ToWorld(screen); }

  // ---- the board's edges
  static bool InRect(glm::vec2 pos);  // its upper and its right edge are outside
  static glm::vec2 ClampPos(glm::vec2 pos);
  static float GetHomeDistance(glm::vec2 pos);

  void OnCreated() override;

 private:
  glm::vec2 _restingPos{0, 0};  // of the camera, between shakes
};
