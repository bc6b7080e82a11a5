#pragma once
#include "engine/Image.h"

// Many small pictures that come, move and go: sparks, puffs, snow. An effect is a template with some of them:
//
//   <Particles sprite="battle/spark" burst="5" life=".2 .3" speed="2 3" gravity="0 -4" grow="1 0" colours="blue.0"/>
//
// They begin whenever their object is shown. Lengths are those of the board, seconds are game time. Where two numbers
// stand, each particle takes one between them; lists of values are spread evenly over its life.
class Particles final : public PictureRenderer {
  struct Particle {
    glm::vec2 at, way;  // in the object's own space, or in the world
    float age, life, size, turn, spin, phase;
    Colour colour;
  };
  // What every frame reads lies here together, down to what they look like.
  std::vector<Particle> _all;
  bool _comes = false;  // more are still to come
  bool _hasBurst = false;
  float _time = 0, _owed = 0;  // since the start; parts of a particle

 public:
  // ---- how many
  int burst = 0;         // at once at the start
  float rate = 0;        // a second
  float seconds = 0;     // as long as more of them come; 0: for ever
  float delay = 0;       // before the start
  bool prewarm = false;  // as if it had been going on for a while
  glm::vec2 life{.5f, .5f};

  // ---- how they move
  glm::vec2 gravity{0, 0};
  float drag = 0;      // the share of its speed that one loses in a second
  float sway = 0;      // how far they swing to both sides
  bool world = false;  // they stay where they are when the object moves
  bool unscaled = false;

  // ---- how they look; `colour` and `alpha` of the renderer and its object hold for all
  std::vector<float> grow{1};        // their size
  std::vector<float> fade{1, 1, 0};  // their opacity
  std::vector<Colour> colours;
  bool mixed = false;    // each takes one of the colours and keeps it
  float vary = 0;        // sizes differ by up to that share
  glm::vec2 turn{0, 0};  // degrees
  glm::vec2 spin{0, 0};  // degrees a second
  bool along = false;    // turned to where they fly; pictures point up

  // ---- where they start
  float angle = 90, spread = 360;  // the middle and the width of the fan in which they leave; 90 is up
  float radius = 0;                // inside this circle, each on its own side
  bool rim = false;                // or on its line
  glm::vec2 area{0, 0};            // and anywhere in this box
  glm::vec2 speed{0, 0};
  FIELDS_OF(PictureRenderer, burst, rate, seconds, delay, prewarm, life, angle, spread, radius, rim, area, speed,
            gravity, drag, sway, world, unscaled, grow, vary, fade, colours, mixed, turn, spin, along)

  void Play();  // from the start, with those of before gone
  // From the start after what they hang on was moved; those of before live on where they are.
  void Replay(const Affine& was, const Affine& is);
  void Stop();   // no more of them; those there are live on
  void Clear();  // all gone
  bool IsPlaying() const { return _comes || !_all.empty(); }
  std::size_t Count() const { return _all.size(); }

  static int OnScreen();  // of all effects together
  // With more than that many of them new ones are smaller, and at last fewer, so that actors stay readable.
  static inline int crowd = 60;

  void OnEnabled() override { Play(); }
  void OnDisabled() override;
  void OnLateFrame() override;
  void Draw(DrawContext& context) override;

 private:
  void Begin();
  void Step(float seconds);
  void Come(float seconds);  // those that are due
  void Burst();
  void Emit(int count);
};
