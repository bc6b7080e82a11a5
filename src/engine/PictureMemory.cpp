#include "engine/PictureMemory.h"

#include <algorithm>
#include <bit>

#include "engine/Pack.h"

namespace {
constexpr std::size_t ROW = std::size_t{4} * PICTURE_PAGE.x;

bool IsExpected(int page) { return page >= 0 && (ExpectedPages() >> page & 1); }
}  // namespace

PictureMemory::Layer* PictureMemory::Find(int page) {
  const auto found = std::ranges::find(_held, page, &Layer::page);
  return found == _held.end() ? nullptr : &*found;
}

// What was not seen for the longest time gives way; what is expected only if there is nothing else.
PictureMemory::Layer* PictureMemory::FreeLayer() {
  const auto rank = [](const Layer& layer) { return std::pair(IsExpected(layer.page), layer.seen); };
  Layer* least = nullptr;
  for (Layer& layer : _held)
    if (&layer != _target && layer.seen < _frame && (!least || rank(layer) < rank(*least))) least = &layer;
  return least;
}

void PictureMemory::Begin(int page, Layer& layer) {
  layer = {};
  _coming = page, _row = 0, _target = &layer;
  if (!_upload) return;
  _texels.resize(ROW * PICTURE_PAGE.y);
  _unpacked = 0;
  const std::string name = fmt::format("page/{}", page);
  _unpacking = StepsBeside([this, name, reader = std::make_shared<PackReader>(GamePack(), name, _texels)] {
    const bool isMore = reader->Next();
    if (!isMore && !reader->IsSound()) Log::Error("no pictures of {0} in the pack", name);
    _unpacked = isMore ? static_cast<int>(reader->Done() / ROW) : PICTURE_PAGE.y;
    return isMore;
  });
}

void PictureMemory::HandOver(int rows) {
  rows = std::min(rows, PICTURE_PAGE.y - _row);
  if (_upload) {
    _unpacking.Until([&] { return _unpacked >= _row + rows; });
    _upload(static_cast<int>(_target - _held.data()), _row,
            std::span(_texels).subspan(ROW * static_cast<std::size_t>(_row), ROW * static_cast<std::size_t>(rows)));
  }
  _row += rows;
  if (_row < PICTURE_PAGE.y) return;
  const bool isSeen = _seen >> _coming & 1;  // what is only expected makes room for others in this frame
  *_target = {.page = _coming, .seen = isSeen ? _frame : _frame - 1};
  _layers[static_cast<std::size_t>(_coming)] = static_cast<float>(_target - _held.data());
  _coming = -1, _target = nullptr;
}

void PictureMemory::Load(int page) {
  if (_coming >= 0 && _coming != page) HandOver(PICTURE_PAGE.y);
  _late += _frame > 1;
  if (Find(page)) return;  // it was the one on its way
  if (_coming < 0) {
    Layer* layer = FreeLayer();
    if (!layer) {
      if (!std::exchange(_isFull, true)) Log::Error("more pictures are seen at once than there is room for");
      return;
    }
    Begin(page, *layer);
  }
  HandOver(PICTURE_PAGE.y);
}

void PictureMemory::Prepare() {
  if (_coming >= 0) {
    if (!_upload || _unpacked >= std::min(_row + SLICE, PICTURE_PAGE.y)) HandOver(SLICE);
    return;
  }
  for (PageSet rest = ExpectedPages() & ~ComingPages(); rest; rest &= rest - 1) {
    const int page = std::countr_zero(rest);
    if (Find(page)) continue;
    if (Layer* layer = FreeLayer(); layer && !IsExpected(layer->page)) Begin(page, *layer);
    return;
  }
}

void PictureMemory::Show(PageSet seen) {
  _seen = seen & ~ComingPages();
  ++_frame;
  PageSet missing = 0;
  for (PageSet rest = _seen; rest; rest &= rest - 1) {
    const int page = std::countr_zero(rest);
    if (Layer* layer = Find(page))
      layer->seen = _frame;
    else
      missing |= PageSet{1} << page;
  }
  for (; missing; missing &= missing - 1) Load(std::countr_zero(missing));
  Prepare();
}
