#include "engine/Layout.h"

#include <algorithm>

#include "engine/Screen.h"

template <>
const ClassInfo& ClassOf<FitSize>();

namespace {
std::vector<LayoutPart*>& Parts() {  // running ones, root first
  static auto& all = *new std::vector<LayoutPart*>;
  return all;
}

// What the object needs, within the limits of its own FitSize. Children count, not the picture behind them.
float ContentOf(const Object& object, int axis) {
  static const ClassInfo* const fitClass = &ClassOf<FitSize>();
  float drawn = -1, group = -1, limit = 0;
  for (const auto& c : object.Components()) {
    if (!c->IsRunning()) continue;
    float& content = c->Class().draws ? drawn : group;
    content = std::max(content, c->ContentSize(axis));
    if (&c->Class() == fitClass) limit = static_cast<const FitSize*>(c.get())->max[axis];
  }
  const float content = group >= 0 ? group : drawn;
  return limit > 0 ? std::min(content, limit) : content;
}
}  // namespace

// ---- the frame
void LayoutPart::OnEnabled() { Parts().push_back(this); }
void LayoutPart::OnDisabled() { std::erase(Parts(), this); }

void Layout::Step() { Rebuild(Scene::Root()); }

void Layout::Rebuild(Object* object) {
  auto& all = Parts();
  auto isHigher = [](const LayoutPart* a, const LayoutPart* b) { return a->_depth < b->_depth; };
  for (LayoutPart* part : all) {
    part->_depth = part->_isFit ? 0 : 1;
    for (const Object* o = part->object; o; o = o->Parent()) part->_depth += 2;
  }
  if (!std::is_sorted(all.begin(), all.end(), isHigher)) std::stable_sort(all.begin(), all.end(), isHigher);

  static std::vector<LayoutPart*> below;
  below.clear();
  for (LayoutPart* part : all)
    if (part->object->IsBelow(object)) below.push_back(part);
  for (int axis : {0, 1}) {
    for (std::size_t i = below.size(); i-- > 0;) below[i]->Measure(axis);
    for (LayoutPart* part : below) part->Arrange(axis);
  }
}

// ---- groups
glm::vec2 LayoutGroup::Before() const {
  return padding.empty() ? glm::vec2{0, 0} : glm::vec2{padding[0], padding.size() > 1 ? padding[1] : padding[0]};
}
glm::vec2 LayoutGroup::After() const { return padding.size() == 4 ? glm::vec2{padding[2], padding[3]} : Before(); }

std::span<Object* const> LayoutGroup::Members() const {
  static std::vector<Object*> members;
  members.clear();
  for (Object* child : object->Children())
    if (child->IsActiveSelf() && !child->IsDestroyed() && child->anchorMin == child->anchorMax)
      members.push_back(child);
  return members;
}

void Layout::Put(Object& child, int axis, float at, float extent, float room) {
  float pivot = child.pivot[axis] * extent;
  child.position[axis] = (axis == 0 ? at + pivot : room - at - extent + pivot) - child.anchorMin[axis] * room;
}

void LayoutLine::Measure(int axis) {
  float sum = 0, most = 0;
  auto members = Members();
  for (const Object* child : members) {
    float content = Mode(axis) == ChildSize::Own ? -1 : ContentOf(*child, axis);
    // What is stretched had its size from here, so that size says nothing.
    if (content < 0) content = Mode(axis) == ChildSize::Stretch ? 0 : child->size[axis];
    sum += content;
    most = std::max(most, content);
  }
  if (!members.empty()) sum += spacing[axis] * static_cast<float>(members.size() - 1);
  _content[axis] = Before()[axis] + After()[axis] + (axis == _direction ? sum : most);
}

void LayoutLine::Arrange(int axis) {
  auto members = Members();
  if (members.empty()) return;
  float whole = object->Size()[axis], room = whole - Before()[axis] - After()[axis];
  float gaps = axis == _direction ? spacing[axis] * static_cast<float>(members.size() - 1) : 0;
  float share = axis == _direction ? (room - gaps) / static_cast<float>(members.size()) : room;
  float sum = gaps;
  for (Object* child : members) {
    float& extent = child->size[axis];
    if (Mode(axis) == ChildSize::Stretch) extent = std::max(0.f, share);
    if (Mode(axis) == ChildSize::Content)
      if (float content = ContentOf(*child, axis); content >= 0) extent = content;
    sum += extent;
  }
  float gather = axis == 0 ? align.x : 1 - align.y;
  float at = Before()[axis] + (room - sum) * gather;
  for (Object* child : members) {
    float extent = child->size[axis];
    if (axis != _direction) at = Before()[axis] + (room - extent) * gather;
    Layout::Put(*child, axis, at, extent, whole);
    at += extent + spacing[axis];
  }
}

int Grid::Columns() const {
  int count = static_cast<int>(Members().size());
  if (columns > 0) return columns;
  if (rows > 0) return std::max(1, (count + rows - 1) / rows);
  float room = object->Size().x - Before().x - After().x, step = cell.x + spacing.x;
  return step > 0 ? std::max(1, static_cast<int>((room + spacing.x) / step + .001f)) : 1;
}

void Grid::Measure(int axis) {
  int count = static_cast<int>(Members().size()), across = Columns();
  int cells = axis == 0 ? std::min(count, across) : (count + across - 1) / across;
  _content[axis] = Before()[axis] + After()[axis] + static_cast<float>(cells) * (cell[axis] + spacing[axis]) -
                   (cells ? spacing[axis] : 0);
}

void Grid::Arrange(int axis) {
  int across = Columns();
  auto members = Members();
  int count = static_cast<int>(members.size()), lines = (count + across - 1) / across;
  float whole = object->Size()[axis], room = whole - Before()[axis] - After()[axis], step = cell[axis] + spacing[axis];
  for (int i = 0; i < count; ++i) {
    int line = i / across;
    int cells = axis == 1 ? lines : std::min(across, count - line * across);
    float free = room - static_cast<float>(cells) * step + spacing[axis];
    float at = Before()[axis] + free * (axis == 0 ? align.x : 1 - align.y) +
               static_cast<float>(axis == 0 ? i % across : line) * step;
    Object& child = *members[static_cast<std::size_t>(i)];
    child.size[axis] = cell[axis];
    Layout::Put(child, axis, at, cell[axis], whole);
  }
}

// ---- single objects
void FitSize::Measure(int axis) {
  if (!(axis == 0 ? width : height)) return;
  float content = ContentOf(*object, axis);
  if (content < 0) return;
  float span = object->anchorMax[axis] - object->anchorMin[axis];
  object->size[axis] = content - (span != 0 && object->Parent() ? span * object->Parent()->Size()[axis] : 0);
}

void Canvas::OnEnabled() {
  LayoutPart::OnEnabled();
  object->size = Screen::Size();
}
void Canvas::Measure(int axis) { object->size[axis] = Screen::Size()[axis]; }

void SafeArea::OnEnabled() {
  LayoutPart::OnEnabled();
  object->anchorMin = {0, 0}, object->anchorMax = {1, 1};
  Measure(0);
  Measure(1);
}
void SafeArea::Measure(int axis) {
  Edges unsafe = Screen::Unsafe();
  float before = axis == 0 ? unsafe.left : unsafe.bottom, after = axis == 0 ? unsafe.right : unsafe.top;
  object->size[axis] = -before - after;
  object->position[axis] = before + object->pivot[axis] * object->size[axis];
}

EXPORT_CLASS(Canvas)
EXPORT_CLASS(Column)
EXPORT_CLASS(FitSize)
EXPORT_CLASS(Grid)
EXPORT_CLASS(Row)
EXPORT_CLASS(SafeArea)
