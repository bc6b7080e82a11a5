#include "engine/Collider.h"

#include <algorithm>
#include <cmath>
#include <cstring>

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
}  // namespace

struct Collisions::State {
  std::vector<Collider*> on;  // by number, with gaps until the next step
  std::uint32_t next = 1;
  std::vector<Pair> touching, now, left;
  std::vector<Outline> shapes;
  std::vector<float> x0, x1, y0, y1;
  std::vector<std::int32_t> near;
  std::vector<Collider*> targets, found;
  std::vector<Outline> targetShapes;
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
  _number = state.next++;
  state.on.push_back(this);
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
  std::replace(state.on.begin(), state.on.end(), this, static_cast<Collider*>(nullptr));
  _number = 0;
  for (auto* pairs : {&state.touching, &state.left})
    for (std::size_t i = 0; i < pairs->size(); ++i) {
      Pair pair = (*pairs)[i];
      if (pair.own != this && pair.other != this) continue;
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

Outline Collider::World() const {
  Affine world = object->World();
  float x = std::hypot(world.a, world.b), y = std::hypot(world.c, world.d);
  return {world * offset, size * .5f * glm::vec2{x, y}, x > 0 ? glm::vec2{world.a, world.b} / x : glm::vec2{1, 0},
          radius * std::max(x, y)};
}

void Collisions::Step() {
  State& s = Get();
  std::erase(s.on, nullptr);
  s.shapes.clear(), s.targets.clear(), s.targetShapes.clear();
  s.x0.clear(), s.x1.clear(), s.y0.clear(), s.y1.clear();
  std::uint32_t wanted = 0;
  for (const Collider* c : s.on) wanted |= c->_wants;
  for (Collider* c : s.on) {
    Outline shape = s.shapes.emplace_back(c->World());
    if (!(wanted >> c->object->layer & 1)) continue;
    glm::vec2 reach = shape.Reach();
    s.targets.push_back(c);
    s.targetShapes.push_back(shape);
    s.x0.push_back(shape.at.x - reach.x), s.x1.push_back(shape.at.x + reach.x);
    s.y0.push_back(shape.at.y - reach.y), s.y1.push_back(shape.at.y + reach.y);
  }
  std::size_t count = s.targets.size();
  s.near.assign(count + 1, 0);
  s.now.clear();
  for (std::size_t i = 0; i < s.on.size(); ++i) {
    Collider* own = s.on[i];
    if (!own->_wants) continue;
    const Outline& shape = s.shapes[i];
    glm::vec2 reach = shape.Reach(), low = shape.at - reach, high = shape.at + reach;
    // Bounds first, over flat arrays and without a branch: the compiler tests eight at a time.
    const float *x0 = s.x0.data(), *x1 = s.x1.data(), *y0 = s.y0.data(), *y1 = s.y1.data();
    std::int32_t* near = s.near.data();
    for (std::size_t k = 0; k < count; ++k)
      near[k] = (x0[k] <= high.x) & (x1[k] >= low.x) & (y0[k] <= high.y) & (y1[k] >= low.y);
    for (std::size_t k = 0; k < count; k += 2) {
      std::uint64_t two;
      std::memcpy(&two, near + k, sizeof two);
      if (!two) continue;
      for (std::size_t m = k; m < k + 2 && m < count; ++m) {
        Collider* other = s.targets[m];
        if (near[m] && other != own && own->_wants >> other->object->layer & 1 && shape.Touches(s.targetShapes[m]))
          s.now.push_back({own->_number, other->_number, own, other});
      }
    }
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
  for (Collider* c : s.on)
    if (c && (!mask || mask >> c->object->layer & 1) && shape.Touches(c->World())) s.found.push_back(c);
  return s.found;
}
std::span<Collider* const> Collisions::At(glm::vec2 point, std::uint32_t mask) { return In({.at = point}, mask); }
std::span<Collider* const> Collisions::Touched(const Collider& collider, std::uint32_t mask) {
  In(collider.World(), mask);
  std::erase(Get().found, &collider);
  return Get().found;
}

EXPORT_CLASS(Collider)
