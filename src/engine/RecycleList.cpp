#include "engine/RecycleList.h"

#include <algorithm>
#include <cmath>

#include "engine/Layout.h"

void RecycleList::OnCreated() {
  if (!object->Children().empty()) _sample = object->Children().front();
  if (content)  // a copy of a list that was already in use
    for (Object* row : content->Children()) row->Destroy();
  else
    content.target = Scene::Make("Content", object);
  if (_sample)
    _sample->SetActive(false);
  else
    Log::Error("{0} has no row to copy", object->Path());
  ScrollView::OnCreated();
}

// ---- places
glm::vec2 RecycleList::Cell() const {
  return _sample->size + (_sample->anchorMax - _sample->anchorMin) * (content->Size() - padding * 2.f);
}
float RecycleList::PlaceOf(int line) const {
  const int axis = Along();
  if (!_places.empty()) return _places[static_cast<std::size_t>(line)];
  return padding[axis] + static_cast<float>(line / columns) * (Cell()[axis] + spacing[axis]);
}
float RecycleList::LengthOf(int line) const {
  return _places.empty() ? Cell()[Along()] : PlaceOf(line + 1) - PlaceOf(line) - spacing[Along()];
}
std::pair<int, int> RecycleList::Seen() const {
  const int axis = Along();
  const float from = Offset()[axis] + spacing[axis], to = from - spacing[axis] + object->Size()[axis];
  int begin = 0, end = 0;
  if (!_places.empty()) {
    const auto first = _places.begin();
    begin = static_cast<int>(std::upper_bound(first + 1, _places.end(), from) - first) - 1;
    end = static_cast<int>(std::lower_bound(first, _places.end() - 1, to) - first);
  } else if (const float step = Cell()[axis] + spacing[axis]; step > 0) {
    begin = static_cast<int>(std::floor((from - padding[axis]) / step)) * columns;
    end = static_cast<int>(std::ceil((to - padding[axis]) / step)) * columns;
  }
  begin = std::clamp(begin, 0, _count);
  return {begin, std::clamp(end, begin, _count)};
}

void RecycleList::Put(Object& row, int line) const {
  const int along = Along(), across = 1 - along;
  glm::vec2 cell = Cell();
  cell[along] = LengthOf(line);
  const glm::vec2 room = content->Size();
  const auto lanes = static_cast<float>(columns);
  const float width = lanes * (cell[across] + spacing[across]) - spacing[across];
  row.anchorMin = row.anchorMax = {0, 1};
  row.size = cell;
  Layout::Put(row, along, PlaceOf(line), cell[along], room[along]);
  Layout::Put(row, across,
              (room[across] - width) / 2 + static_cast<float>(line % columns) * (cell[across] + spacing[across]),
              cell[across], room[across]);
}

// ---- rows
void RecycleList::ShowObjects(int count, Fill fill, int first) {
  if (!_sample) return;
  _fill = std::make_shared<Fill>(std::move(fill));
  _count = count;
  _isStale = true;
  const int axis = Along(), lines = (count + columns - 1) / columns;
  _places.clear();
  if (length) {
    _places.push_back(padding[axis]);
    for (int line = 0; line < count; ++line) _places.push_back(_places.back() + length(line) + spacing[axis]);
  }
  const int last = (lines - 1) * columns;
  content->size[axis] = lines ? PlaceOf(last) + LengthOf(last) + padding[axis] + foot : 0;
  if (first != STAY) {
    Stop();
    glm::vec2 offset{0, 0};
    if (first > 0) offset[axis] = PlaceOf(first);
    SetOffset(offset);
  }
  Update();
}

void RecycleList::Refresh() {
  _isStale = true;
  Update();
}

// A row that is being filled may ask for a new list or another place; that waits for the next frame.
void RecycleList::Update() {
  if (_isFilling || !_fill) return;
  const auto [begin, end] = Seen();
  const int oldEnd = _first + static_cast<int>(_rows.size());
  if (!_isStale && begin == _first && end == oldEnd) return;

  for (int line = _first; line < oldEnd; ++line) {
    if (line >= begin && line < end) continue;
    Object* row = _rows[static_cast<std::size_t>(line - _first)];
    row->SetActive(false);
    _spare.push_back(row);
  }
  _next.clear();
  const bool refill = std::exchange(_isStale, false);
  const std::shared_ptr<Fill> fill = _fill;
  for (int line = begin; line < end; ++line) {
    Object* row = line >= _first && line < oldEnd ? _rows[static_cast<std::size_t>(line - _first)] : nullptr;
    if (!row && !_spare.empty()) {
      row = _spare.back();
      _spare.pop_back();
    }
    if (!row) row = _sample->Clone(content);
    _next.push_back(row);
  }
  _rows.swap(_next);
  const int oldBegin = std::exchange(_first, begin);

  _isFilling = true;
  for (int line = begin; line < end; ++line) {
    if (!refill && line >= oldBegin && line < oldEnd) continue;
    Object* row = Living(line);
    row->SetName(fmt::format("{}_{}", _sample->Name(), line));
    Put(*row, line);
    row->SetActive(true);
    (*fill)(*row, line);
  }
  _isFilling = false;
}

void RecycleList::OnFrame() {
  ScrollView::OnFrame();
  Update();
}

Object* RecycleList::Living(int line) const {
  return line >= _first && line < _first + static_cast<int>(_rows.size())
             ? _rows[static_cast<std::size_t>(line - _first)]
             : nullptr;
}

Tween RecycleList::ScrollTo(int line, float seconds) {
  if (!_sample) return {};
  const int axis = Along();
  glm::vec2 offset{0, 0};
  const int wanted = std::clamp(line, 0, std::max(0, _count - 1));
  offset[axis] = PlaceOf(wanted) + (LengthOf(wanted) - object->Size()[axis]) / 2;
  return GlideTo(offset, seconds);
}

EXPORT_CLASS(RecycleList)
