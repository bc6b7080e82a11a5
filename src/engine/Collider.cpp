#include "engine/Collider.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <utility>

#include "engine/Fetch.h"

bool Outline::Contains(glm::vec2 point) const { return Touches({.at = point}); }

bool Outline::Touches(const Outline& o) const {
  glm::vec2 way = o.at - at;
  float reach = radius + o.radius;
  bool isRound = IsRound(), isOtherRound = o.IsRound();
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
  if (IsRound()) return {radius, radius};
  return {std::abs(axis.x) * half.x + std::abs(axis.y) * half.y + radius,
          std::abs(axis.y) * half.x + std::abs(axis.x) * half.y + radius};
}

namespace {
struct Pair {
  std::uint64_t numbers;  // of both, so a collider that was switched on anew is another one
  Collider *own, *other;  // none once one of them was switched off
  bool told;              // its touch was heard
  std::uint32_t OwnNumber() const { return static_cast<std::uint32_t>(numbers >> 32); }
};

// Knows of 64 shapes at once which may touch another: each begins before the other ends, to every side.
class Places {
 public:
  void Clear(std::size_t count) { _groups.assign(count / 64 + 1, {}); }
  void Add(std::size_t place, const Outline& shape) {
    const glm::vec2 reach = shape.Reach(), low = shape.at - reach, high = shape.at + reach;
    const auto cells = Cells({low.x, low.y, -high.x, -high.y});
    for (std::size_t side = 0; side < SIDES; ++side) _groups[place / 64][side][cells[side]] |= 1ull << place % 64;
  }
  void Finish() {  // when all are added
    for (Group& group : _groups)
      for (auto& cells : group)
        for (std::size_t i = 1; i < CELLS; ++i) cells[i] |= cells[i - 1];
  }
  // Calls `found` with the place of each that may touch the shape, in their order.
  template <class F>
  void Find(const Outline& shape, F found) const {
    const glm::vec2 reach = shape.Reach(), low = shape.at - reach, high = shape.at + reach;
    const auto cells = Cells({high.x, high.y, -low.x, -low.y});
    for (std::size_t first = 0; const Group& group : _groups) {
      std::uint64_t near = ~0ull;
      for (std::size_t side = 0; side < SIDES; ++side) near &= group[side][cells[side]];
      for (; near; near &= near - 1) found(first + static_cast<std::size_t>(std::countr_zero(near)));
      first += 64;
    }
  }

 private:
  static constexpr std::size_t SIDES = 4, CELLS = 32;  // half a unit each, around the middle of the board
  using Group = std::array<std::array<std::uint64_t, CELLS>, SIDES>;  // a bit for each that begins there or before
  static std::array<int, SIDES> Cells(std::array<float, SIDES> sides) {
    std::array<int, SIDES> cells;
    for (std::size_t i = 0; i < SIDES; ++i)
      cells[i] = static_cast<int>(std::max(0.f, std::min(CELLS - 1.f, sides[i] * 2 + CELLS / 2)));
    return cells;
  }

  std::vector<Group> _groups;
};
}  // namespace

struct Collisions::State {
  struct On {
    Collider* collider;  // none: it was switched off since the last step
    const Object* object;
    std::uint32_t number, wants;  // number: new each time it is switched on
  };
  void Measure();    // where everybody is now
  void FindPairs();  // who touches whom, and who no longer does

  std::vector<On> on;  // by number
  std::uint32_t next = 1;
  std::vector<Pair> touching, before, left;
  std::vector<Outline> shapes;  // by place in `on`, of those who watch or are watched for
  Places targets;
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
  for (auto* pairs : {&state.touching, &state.left}) {
    // Its own lie together. It is in those of others only if somebody watches for it.
    auto [one, end] = std::equal_range(pairs->begin(), pairs->end(), Pair{std::uint64_t{state.on[_slot].number} << 32},
                                       [](const Pair& a, const Pair& b) { return a.OwnNumber() < b.OwnNumber(); });
    if (_isTarget) one = pairs->begin(), end = pairs->end();
    for (; one != end; ++one)
      if (one->own == this || one->other == this)
        if (const Pair pair = std::exchange(*one, {one->numbers}); pair.told) Tell<&Touching::OnPart>(pair);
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
  const float x = std::sqrt(world.a * world.a + world.b * world.b);
  const float y = std::sqrt(world.c * world.c + world.d * world.d);
  Outline shape{.at = world * offset, .radius = radius * std::max(x, y)};
  if (size != glm::vec2{0, 0}) {
    shape.half = size * .5f * glm::vec2{x, y};
    if (x > 0) shape.axis = glm::vec2{world.a, world.b} / x;
  }
  return shape;
}

void Collisions::State::Measure() {
  std::uint32_t wanted = 0;
  std::size_t count = 0;
  for (const On& one : on) {
    if (!one.collider) continue;
    if (&one != &on[count]) on[count] = one, one.collider->_slot = count;
    ++count;
    wanted |= one.wants;
    Fetch(one.collider);
    Fetch(one.object, 2 * Object::HOT);  // with its parent
  }
  on.resize(count);
  shapes.resize(count);
  targets.Clear(count);
  const Object* parent = nullptr;  // most hang on the same few: where those lie is found once
  Object::Place above;
  for (std::size_t i = 0; i < count; ++i) {
    const On& one = on[i];
    const bool isTarget = one.collider->_isTarget = wanted >> one.object->layer & 1;
    if (!isTarget && !one.wants) continue;
    if (one.object->Parent() != parent) {
      parent = one.object->Parent();
      above = parent->Whole();
    }
    shapes[i] = one.collider->World(one.object->Whole(above).world);
    if (isTarget) targets.Add(i, shapes[i]);
  }
  targets.Finish();
}

// All pairs are found in the order of their numbers, which grow in the order of `on`.
void Collisions::State::FindPairs() {
  std::swap(touching, before);
  touching.clear(), left.clear();
  auto was = before.begin();
  for (std::size_t i = 0; i < on.size(); ++i) {
    const On own = on[i];
    if (!own.wants) continue;
    const Outline shape = shapes[i];
    targets.Find(shape, [&](std::size_t place) {
      const On& other = on[place];
      if (!shape.Touches(shapes[place]) || place == i || !(own.wants >> other.object->layer & 1)) return;
      const std::uint64_t numbers = std::uint64_t{own.number} << 32 | other.number;
      for (; was != before.end() && was->numbers < numbers; ++was) left.push_back(*was);
      const bool told = was != before.end() && was->numbers == numbers && was++->told;
      touching.push_back({numbers, own.collider, other.collider, told});
    });
  }
  left.insert(left.end(), was, before.end());
}

void Collisions::Step() {
  State& s = Get();
  s.Measure();
  s.FindPairs();
  // Whoever hears of a touch may switch off others: their pairs are empty then.
  for (Pair& one : s.left)
    if (const Pair pair = std::exchange(one, {one.numbers}); pair.told) Tell<&Touching::OnPart>(pair);
  for (Pair& one : s.touching)
    if (!one.told && one.own) {
      one.told = true;
      Tell<&Touching::OnTouch>(Pair(one));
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
