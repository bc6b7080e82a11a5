#include "engine/Line.h"

#include "engine/Time.h"

void Line::Draw(DrawContext& context) {
  Affine world = object->World();
  _band.clear();
  for (glm::vec2 point : _points) _band.push_back({world.Back(point), width / 2, 1});
  DrawBand(context, _band);
}

double Trail::Now() const { return unscaled ? GameTime::UnscaledNow() : GameTime::Now(); }

void Trail::OnLateFrame() {
  glm::vec2 at = object->WorldPosition();
  double now = Now();
  std::erase_if(_places, [&](const Place& place) { return now - place.when > seconds; });
  if (_places.empty() || _places.back().at != at)
    _places.push_back({at, now});
  else
    _places.back().when = now;
}

void Trail::Draw(DrawContext& context) {
  Affine world = object->World();
  double now = Now();
  _band.clear();
  for (const Place& place : _places) {
    float left = std::clamp(1 - static_cast<float>(now - place.when) / seconds, 0.f, 1.f);
    _band.push_back({world.Back(place.at), width / 2 * left, left});
  }
  DrawBand(context, _band);
}

EXPORT_CLASS(Line)
EXPORT_CLASS(Trail)
