#include "engine/Collider.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstring>
#include <utility>

#include "engine/Fetch.h"

bool Outline::Contains(glm::vec2 point) const { return Touches({.at = point}); }

bool Outline::Touches(const Outline& o) const {
  glm::vec2 way = o.at - at;
  float reach = radius + o.radius;
  bool isRound = half == glm::vec2{0, 0}, isOtherRound = o.half == glm::vec2{0, 0};
  if (isRound && isOtherRound) return way.x * way.x + way.y * way.y <= reach * reach;
  if (isRound || isOtherRound) {
    const Outline& box = isOtherRound ? *this : o;
    float x = std::max(std::abs(way.x * box.axis.x + way.y * box.axis.y) - box.half.x, 0.f);
    float y = std::max(std::abs(-way.x * box.axis.y + way.y * box.axis.x) - box.half.y, 0.f);
    return x * x + y * y <= reach * reach;
  }
  float c = std::abs(axis.x * o.axis.x + axis.y * o.axis.y), s = std::abs(axis.x * o.axis.y - axis.y * o.axis.x);
  return std::abs(way.x * axis.x + way.y * axis.y) <= half.x + c * o.half.x + s * o.half.y + reach &&
         std::abs(-way.x * axis.y + way.y * axis.x) <= half.y + s * o.half.x + c * o.half.y + reach &&
         std::abs(way.x * o.axis.x + way.y * o.axis.y) <= o.half.x + c * half.x + s * half.y + reach &&
         std::abs(-way.x * o.axis.y + way.y * o.axis.x) <= o.half.y + s * half.x + c * half.y + reach;
}

glm::vec2 Outline::Reach() const {
  if (half == glm::vec2{0, 0}) return {radius, radius};
  return {std::abs(axis.x) * half.x + std::abs(axis.y) * half.y + radius,
          std::abs(axis.y) * half.x + std::abs(axis.x) * half.y + radius};
}

namespace {
struct Pair {
  std::uint32_t a, b;     // numbers of both, so a collider that was switched on anew is another one
  Collider *own, *other;  // none once one of them was switched off
  bool told = false;      // its touch was heard
  bool operator<(const Pair& p) const { return a != p.a ? a < p.a : b < p.b; }
};

// What somebody watches for, row by row from the lowest: who looks around passes over most of it.
class Targets {
 public:
  void Clear() { _all.clear(), _bounds.clear(); }
  void Add(std::uint32_t place, const Outline& shape) {
    const glm::vec2 reach = shape.Reach();
    _all.push_back({shape, place});
    _bounds.push_back({shape.at - reach, shape.at + reach});
  }
  void Sort();
  // Calls `touched` with the place of each that touches the shape, in the order in which they were added.
  template <class F>
  void Find(const Outline& shape, F touched);

 private:
  static constexpr std::size_t ROWS = 32;
  struct Target {
    Outline shape;
    std::uint32_t place;
  };
  std::size_t Row(float low) const {
    return static_cast<std::size_t>(std::min(ROWS - 1.f, std::max(0.f, (low - _lowest) * _rowsPerUnit)));
  }

  std::vector<Target> _all;
  std::vector<Rect> _bounds;
  std::array<std::size_t, ROWS + 1> _rows{};  // where each begins in the lists below
  float _lowest = 0, _rowsPerUnit = 0, _tallest = 0;
  std::vector<std::uint32_t> _places;  // in `_all`
  std::vector<float> _x0, _x1, _y0, _y1;
  std::vector<std::int32_t> _near;
  std::vector<std::uint64_t> _touched;  // a bit for each of `_all`
};

void Targets::Sort() {
  float highest = -INFINITY;
  _lowest = INFINITY, _tallest = 0;
  for (const Rect& r : _bounds) {
    _lowest = std::min(_lowest, r.min.y);
    highest = std::max(highest, r.min.y);
    _tallest = std::max(_tallest, r.max.y - r.min.y);
  }
  _rowsPerUnit = highest > _lowest ? ROWS / (highest - _lowest) : 0;
  _rows = {};
  for (const Rect& r : _bounds) ++_rows[Row(r.min.y)];
  for (std::size_t place = 0; std::size_t & row : _rows) place += std::exchange(row, place);
  _places.resize(_all.size());
  for (auto* side : {&_x0, &_x1, &_y0, &_y1}) side->resize(_all.size());
  auto next = _rows;
  for (std::uint32_t place = 0; const Rect& r : _bounds) {
    const std::size_t i = next[Row(r.min.y)]++;
    _places[i] = place++;
    _x0[i] = r.min.x, _x1[i] = r.max.x, _y0[i] = r.min.y, _y1[i] = r.max.y;
  }
  _near.assign(_all.size() + 1, 0);
  _touched.assign(_all.size() / 64 + 1, 0);
}

template <class F>
void Targets::Find(const Outline& shape, F touched) {
  const glm::vec2 reach = shape.Reach(), low = shape.at - reach, high = shape.at + reach;
  const std::size_t begin = _rows[Row(low.y - _tallest)], end = _rows[Row(high.y) + 1];
  // Bounds first, over flat arrays and without a branch: the compiler tests several at a time.
  const float *x0 = _x0.data(), *x1 = _x1.data(), *y0 = _y0.data(), *y1 = _y1.data();
  std::int32_t* near = _near.data();
  for (std::size_t i = begin; i < end; ++i)
    near[i] = (x0[i] <= high.x) & (x1[i] >= low.x) & (y0[i] <= high.y) & (y1[i] >= low.y);
  for (std::size_t i = begin; i < end; i += 2) {
    std::uint64_t two;
    std::memcpy(&two, near + i, sizeof two);
    if (!two) continue;
    for (std::size_t k = i; k < i + 2 && k < end; ++k)
      if (near[k] && shape.Touches(_all[_places[k]].shape)) _touched[_places[k] / 64] |= 1ull << _places[k] % 64;
  }
  for (std::size_t first = 0; std::uint64_t & bits : _touched) {
    for (; bits; bits &= bits - 1) touched(_all[first + static_cast<std::size_t>(std::countr_zero(bits))].place);
    first += 64;
  }
}
}  // namespace

struct Collisions::State {
  struct On {
    Collider* collider;  // none: it was switched off since the last step
    const Object* object;
    std::uint32_t number, wants;  // number: new each time it is switched on
  };
  std::vector<On> on;  // by number
  std::uint32_t next = 1;
  std::vector<Pair> touching, now, left;
  Targets targets;
  std::vector<Collider*> found;
};
Collisions::State& Collisions::Get() {
  static auto& state = *new State;
  return state;
}

void Collider::OnCreated() {
  for (const std::string& name : watches) _wants |= 1u << LayerOf(name);
}
void Collider::OnEnabled() {
  auto& state = Collisions::Get();
  _slot = state.on.size();
  state.on.push_back({this, object, state.next++, _wants});
}
namespace {
template <void (Touching::*Hear)(Collider&, Collider&)>
void Tell(const Pair& pair) {
  for (Object* o = pair.own->object; o; o = o->Parent()) {
    bool heard = false;
    for (std::size_t i = 0; i < o->Components().size(); ++i)
      if (auto* listener = dynamic_cast<Touching*>(o->Components()[i].get())) {
        (listener->*Hear)(*pair.own, *pair.other);
        heard = true;
      }
    if (heard) return;
  }
}
}  // namespace

void Collider::OnDisabled() {
  auto& state = Collisions::Get();
  state.on[_slot].collider = nullptr;
  for (auto* pairs : {&state.touching, &state.left})
    for (std::size_t i = 0; i < pairs->size(); ++i) {
      if ((*pairs)[i].own != this && (*pairs)[i].other != this) continue;
      const Pair pair = (*pairs)[i];
      (*pairs)[i].own = (*pairs)[i].other = nullptr;
      if (pair.told) Tell<&Touching::OnPart>(pair);
    }
}

bool Collider::Catches(glm::vec2 point) const {
  if (_wants || !Contains(object->ToWorld(point))) return false;  // fingers go through what only watches
  for (const Object* o = object; o; o = o->Parent())
    for (const auto& c : o->Components())
      if (c->Class().pointerCalls && c->IsRunning()) return true;
  return false;
}

Outline Collider::World() const { return World(object->World()); }
Outline Collider::World(const Affine& world) const {
  if (size == glm::vec2{0, 0} && std::abs(world.a) == std::abs(world.d) && world.b == 0 && world.c == 0)
    return {.at = world * offset, .radius = radius * std::abs(world.a)};  // round and upright, as most
  float x = std::sqrt(world.a * world.a + world.b * world.b), y = std::sqrt(world.c * world.c + world.d * world.d);
  return {world * offset, size * .5f * glm::vec2{x, y}, x > 0 ? glm::vec2{world.a, world.b} / x : glm::vec2{1, 0},
          radius * std::max(x, y)};
}

void Collisions::Step() {
  State& s = Get();
  std::uint32_t wanted = 0;
  std::size_t count = 0;
  for (const State::On& one : s.on) {
    if (!one.collider) continue;
    if (&one != &s.on[count]) s.on[count] = one, one.collider->_slot = count;
    ++count;
    wanted |= one.wants;
    Fetch(one.collider);
    Fetch(one.object, 2 * Object::HOT);  // with its parent
  }
  s.on.resize(count);
  const Object* parent = nullptr;  // most hang on the same few: where those lie is found once
  Affine above;
  const auto outline = [&](const State::On& one) {
    if (one.object->Parent() != parent) {
      parent = one.object->Parent();
      above = parent->World();
    }
    return one.collider->World(above * one.object->Local());
  };
  s.targets.Clear();
  for (std::uint32_t i = 0; i < count; ++i)
    if (wanted >> s.on[i].object->layer & 1) s.targets.Add(i, outline(s.on[i]));
  s.targets.Sort();

  s.now.clear();
  for (const State::On& own : s.on) {
    if (!own.wants) continue;
    s.targets.Find(outline(own), [&](std::uint32_t place) {
      const State::On& other = s.on[place];
      if (&other != &own && own.wants >> other.object->layer & 1)
        s.now.push_back({own.number, other.number, own.collider, other.collider});
    });
  }

  // Both lists are sorted, since numbers grow in the order of `on`.
  s.left.clear();
  std::size_t i = 0;
  for (Pair& pair : s.now) {
    for (; i < s.touching.size() && s.touching[i] < pair; ++i) s.left.push_back(s.touching[i]);
    if (i < s.touching.size() && !(pair < s.touching[i])) pair.told = s.touching[i++].told;
  }
  s.left.insert(s.left.end(), s.touching.begin() + static_cast<std::ptrdiff_t>(i), s.touching.end());
  std::swap(s.touching, s.now);

  // Whoever hears of a touch may switch off others: their pairs are empty then.
  for (std::size_t k = 0; k < s.left.size(); ++k)
    if (Pair pair = s.left[k]; pair.own && pair.told) {
      s.left[k].told = false;
      Tell<&Touching::OnPart>(pair);
    }
  for (std::size_t k = 0; k < s.touching.size(); ++k)
    if (Pair& pair = s.touching[k]; pair.own && !pair.told) {
      pair.told = true;
      Tell<&Touching::OnTouch>(Pair(pair));
    }
}

std::span<Collider* const> Collisions::In(const Outline& shape, std::uint32_t mask) {
  State& s = Get();
  s.found.clear();
  for (const auto& [c, object, number, wants] : s.on)
    if (c && (!mask || mask >> object->layer & 1) && shape.Touches(c->World())) s.found.push_back(c);
  return s.found;
}
std::span<Collider* const> Collisions::At(glm::vec2 point, std::uint32_t mask) { return In({.at = point}, mask); }
std::span<Collider* const> Collisions::Touched(const Collider& collider, std::uint32_t mask) {
  In(collider.World(), mask);
  std::erase(Get().found, &collider);
  return Get().found;
}

EXPORT_CLASS(Collider)
