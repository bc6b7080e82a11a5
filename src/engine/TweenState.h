#pragma once
#include "engine/Tween.h"

// What a motion knows of itself, and what it shows at each moment. Tween.cpp keeps them.
struct Tween::State {
  enum Kind {
    Position,
    PositionX,
    PositionY,
    WorldPosition,
    ScaleBy,
    Rotation,
    TurnBy,
    Alpha,
    SizeTo,
    Number,
    Curve,
    Shaking,
    Punching,
    Sequence
  };
  enum Swings { OnPosition, OnScale, OnRotation };
  struct Part {  // of a sequence
    Tween tween;
    std::function<void()> call;
    float at = 0, length = 0;
    bool over = false;
  };

  std::uint32_t number = 0;
  int kind = Position, swings = OnPosition;
  Object* target = nullptr;  // what it is grouped by
  Life::Token life, other;
  bool hasOther = false, playing = false, isPart = false, started = false;
  bool hasFrom = false, relative = false, unscaled = false;
  EEase ease = EEase::OutQuad;
  ELoop loop = ELoop::Restart;
  int loops = 1, loopsDone = 0;
  float duration = 0, delay = 0;
  double time = 0;  // an endless one goes on for days
  glm::vec2 from{0, 0}, to{0, 0};
  int vibrato = 10;
  float randomness = 90, elasticity = 1;
  bool fadeOut = true;
  std::function<void(float)> set;
  std::function<void()> onStep, onLoop, onDone, onEnd;
  std::vector<glm::vec2> points;
  std::vector<Part> parts;

  bool IsAlive() const { return life.Alive() && (!hasOther || other.Alive()); }
  float Whole() const { return loops < 0 ? 1e30f : duration * static_cast<float>(loops); }
  glm::vec2 Read() const;
  void Write(glm::vec2 value) const;
  bool GoTo(double moment);  // after the start, delay included; true when it is over

 private:
  void Begin();
  void Show(float t, int round);     // t: 0 to 1 of this loop, before easing
  glm::vec2 OnCurve(float t) const;  // Catmull-Rom through all points
  void ShowParts(float at, bool back);
};
