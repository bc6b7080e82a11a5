#pragma once
#include <span>

#include "engine/Image.h"

// A band through points of the world: beams, aiming lines, claws. Its picture runs from left to right along it,
// stretched or, if `tiled`, repeated; without a picture it is plain.
class Line : public PictureRenderer {
 public:
  float width = .1f;
  FIELDS_OF(PictureRenderer, width)

  void SetPoints(std::span<const glm::vec2> world) { _points.assign(world.begin(), world.end()); }
  std::span<const glm::vec2> Points() const { return _points; }
  void Draw(DrawContext& context) override;

 private:
  std::vector<glm::vec2> _points;
  std::vector<BandPoint> _band;
};

// What a moving object leaves behind. It gets thinner and fades; an object that is shown again starts without one.
class Trail : public PictureRenderer {
 public:
  float width = .2f, seconds = .3f;
  bool unscaled = false;  // also while the game stands still
  FIELDS_OF(PictureRenderer, width, seconds, unscaled)

  void Clear() { _places.clear(); }
  void OnEnabled() override { Clear(); }
  void OnLateFrame() override;
  void Draw(DrawContext& context) override;

 private:
  struct Place {
    glm::vec2 at;
    double when;
  };
  double Now() const;
  std::vector<Place> _places;  // in the world, the oldest first
  std::vector<BandPoint> _band;
};
