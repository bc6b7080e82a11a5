#include "engine/Particles.h"

#include <glm/geometric.hpp>

#include "engine/Pictures.h"
#include "engine/Random.h"
#include "engine/Time.h"

namespace {
int onScreen = 0;

constexpr float SMALLEST = .5f, TURN = 6.2831853f, SWINGS = .5f;  // a second

// A list of values over a life, at a share of it.
template <class T, class Mix>
T At(const std::vector<T>& values, float share, T none, Mix mix) {
  if (values.empty()) return none;
  const int last = static_cast<int>(values.size()) - 1;
  const float place = share * static_cast<float>(last);
  const int from = static_cast<int>(place);
  const T* value = values.data() + from;
  return from < last ? mix(value[0], value[1], place - static_cast<float>(from)) : values.back();
}
float Mix(float a, float b, float share) { return a + (b - a) * share; }
Colour MixColours(Colour a, Colour b, float share) {
  const int part = static_cast<int>(share * 256);
  const auto channel = [part](int from, int to) { return from + (((to - from) * part + 128) >> 8); };
  return {channel(a.r, b.r), channel(a.g, b.g), channel(a.b, b.b), channel(a.a, b.a)};
}
Colour Tinted(Colour a, Colour b) {
  if (a == Colour()) return b;  // as most are
  return {a.r * b.r / 255, a.g * b.g / 255, a.b * b.b / 255, a.a * b.a / 255};
}
float Between(glm::vec2 range) { return Random::Looks().Float(range.x, range.y); }

// In a crowd new ones are smaller, down to a half, and soon fewer as well: all together cover no more than before.
float Room() {
  return onScreen > Particles::crowd ? static_cast<float>(Particles::crowd) / static_cast<float>(onScreen) : 1;
}
float Fewer() { return std::min(1.f, Room() * 2); }
}  // namespace

int Particles::OnScreen() { return onScreen; }

void Particles::Play() {
  Clear();
  _all.reserve(static_cast<std::size_t>(burst) + static_cast<std::size_t>(std::max(0.f, rate * life.y)) + 1);
  Begin();
  if (prewarm)
    for (float past = 0; past < life.y; past += .1f) Step(.1f);
}

void Particles::Replay(const Affine& was, const Affine& is) {
  if (!world) {
    if (_comes && !_hasBurst) Burst();  // it would never come otherwise
    const Affine own = object->World();
    const float size = was.Scale() / is.Scale();
    for (Particle& p : _all) {
      p.at = own.Back(was * is.Back(own * p.at));
      p.way *= size;
      p.size *= size;
    }
  }
  Begin();
}

void Particles::Begin() {
  _comes = true;
  _hasBurst = false;
  _time = -delay;
  _owed = 0;
  Come(0);
}
void Particles::Stop() { _comes = false; }
void Particles::Clear() {
  onScreen -= static_cast<int>(_all.size());
  _all.clear();
  _comes = false;
}
void Particles::OnDisabled() { Clear(); }

void Particles::Burst() {
  Emit(std::min(burst, std::max(1, static_cast<int>(static_cast<float>(burst) * Fewer() + .5f))));
}

void Particles::Emit(int count) {
  if (count == 0) return;
  const Affine place = world ? object->World() : Affine{};
  const float size = (world ? place.Scale() : 1) * std::max(SMALLEST, std::sqrt(Room()));
  for (int i = 0; i < count; ++i) {
    Random& chance = Random::Looks();
    // Those of one burst share the fan among themselves, so that none looks bald on one side.
    const float share = (static_cast<float>(i) + chance.Float(0, 1)) / static_cast<float>(count);
    const glm::vec2 way = Direction(angle + spread * (share - .5f));
    const float out = radius * (rim ? 1 : std::sqrt(chance.Float(0, 1)));
    const glm::vec2 at = way * out + area * glm::vec2(chance.Float(-.5f, .5f), chance.Float(-.5f, .5f));
    Particle& p = _all.emplace_back();
    p = {world ? place * at : at,
         (world ? place.Turn(way) : way) * Between(speed),
         0,
         std::max(GameTime::FRAME, Between(life)),
         size * (1 + vary * chance.Float(-1, 1)),
         Between(turn),
         Between(spin),
         chance.Float(0, TURN),
         {}};
    if (mixed && !colours.empty())
      p.colour = colours[static_cast<std::size_t>(chance.Int(0, static_cast<int>(colours.size())))];
    ++onScreen;
  }
}

void Particles::Step(float passed) {
  const float kept = drag > 0 ? std::pow(std::max(0.f, 1 - drag), passed) : 1;
  for (Particle& p : _all) {
    p.age += passed;
    p.way = p.way * kept + gravity * passed;
    p.at += p.way * passed;
    p.turn += p.spin * passed;
  }
  onScreen -= static_cast<int>(std::erase_if(_all, [](const Particle& p) { return p.age >= p.life; }));
  Come(passed);
}

void Particles::Come(float passed) {
  if (!_comes) return;
  _time += passed;
  if (_time < 0) return;
  if (!_hasBurst) Burst();
  _hasBurst = true;
  _owed += rate * Fewer() * passed;
  const int due = static_cast<int>(_owed);
  _owed -= static_cast<float>(due);
  Emit(due);
  _comes = rate > 0 && (seconds <= 0 || _time < seconds);
}

void Particles::OnLateFrame() {
  if (IsPlaying()) Step(unscaled ? GameTime::UnscaledDelta() : GameTime::Delta());
}

void Particles::Draw(DrawContext& context) {
  if (_all.empty() || !Info()) return;
  const Rect& drawn = Info()->onBoard;
  const PageArea area = PageArea::Of(*Info());
  Affine toScreen = context.toScreen;
  if (world) {
    const Affine own = object->World();
    const glm::vec2 middle = toScreen * own.Back({0, 0});
    const glm::vec2 right = toScreen * own.Back({1, 0}) - middle, up = toScreen * own.Back({0, 1}) - middle;
    toScreen = {right.x, right.y, up.x, up.y, middle};
  }

  DrawContext one = context;
  for (const Particle& p : _all) {
    const float share = p.age / p.life;
    const float scale = p.size * At(grow, share, 1.f, Mix);
    one.alpha = context.alpha * At(fade, share, 1.f, Mix);
    if (scale <= 0 || one.alpha <= 0) continue;
    glm::vec2 at = p.at;
    if (sway != 0) at.x += sway * std::sin(p.phase + p.age * SWINGS * TURN);
    const float degrees = along ? Degrees(p.way) - 90 : p.turn;
    one.toScreen = toScreen.With(at, degrees, {scale, scale});
    const Colour tone = mixed ? p.colour : At(colours, share, Colour(), MixColours);
    one.Box(drawn.min, drawn.max, area, {Tinted(colour, tone), flash, additive});
  }
}

EXPORT_CLASS(Particles)
