#pragma once
#include "engine/Draw.h"
#include "engine/Object.h"

// A component that is seen. Cameras walk the tree from the back to the front and let each renderer add its quads.
class Renderer : public Component {
 public:
  virtual void Draw(DrawContext& context) = 0;
  virtual void Clip(DrawContext&) {}        // a mask narrows the clip box of what lies below its object
  Renderer* Next() const { return _next; }  // of the same object

 private:
  friend class Object;
  Renderer* _next = nullptr;
};

// Draws everything below one object. Several are drawn by `pass`, the board before the interface.
class Camera : public Component {
 public:
  int pass = 0;
  float halfHeight = 5;  // what is seen above and below its middle, in units of the world; 0: in those of the screen
  glm::vec2 heightAxis{0, 0};  // (0, 1): what lies lower is drawn in front; (0, 0): only orders count
  Maybe<Object> shows;         // its own parent if nothing is bound
  FIELDS_OF(Component, pass, halfHeight, heightAxis, shows)

  Object* Shown() const { return shows ? shows.target : object->Parent(); }

  glm::vec2 HalfView() const;  // half of what is seen, in units of the world
  glm::vec2 ToScreen(glm::vec2 world) const;
  glm::vec2 ToWorld(glm::vec2 screen) const;
  Affine Projection() const;

  void OnEnabled() override;
  void OnDisabled() override;

  static const std::vector<Camera*>& All();  // running ones, by pass
  // The one that shows the object; the last if there are several.
  static const Camera* Of(const Object& object);

  static void DrawAll(DrawList& list, int frames = 1);  // since the last time
  static constexpr float THUMB = 88;                    // units of the screen: 44 pixels of a phone that is 360 wide
  // What catches a finger at that point of the screen, topmost first.
  static void FindHits(glm::vec2 screen, std::vector<Object*>& hits);
};
