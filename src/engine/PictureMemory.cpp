#include "engine/PictureMemory.h"

#include <algorithm>
#include <bit>

#include "engine/Pack.h"

namespace {
constexpr std::size_t ROW = std::size_t{4} * PICTURE_PAGE.x;

void Unpack(int page, std::span<std::byte> texels) {
  const std::string name = fmt::format("page/{}", page);
  if (!GamePack().ReadInto(name, texels)) Log::Error("no pictures of {0} in the pack", name);
}
}  // namespace

PictureMemory::Layer* PictureMemory::Find(int page) {
  const auto found = std::ranges::find(_held, page, &Layer::page);
  return found == _held.end() ? nullptr : &*found;
}

PictureMemory::Layer* PictureMemory::FreeLayer() {
  Layer* oldest = nullptr;
  for (Layer& layer : _held)
    if (&layer != _target && layer.seen < _frame && (!oldest || layer.seen < oldest->seen)) oldest = &layer;
  return oldest;
}

void PictureMemory::Begin(int page, Layer& layer) {
  layer = {};
  _coming = page, _row = 0, _target = &layer;
  if (!_upload) return;
  _texels.resize(ROW * PICTURE_PAGE.y);
  _unpacking = std::async(std::launch::async, [this, page] { Unpack(page, _texels); });
}

void PictureMemory::HandOver(int rows) {
  rows = std::min(rows, PICTURE_PAGE.y - _row);
  if (_unpacking.valid()) _unpacking.get();
  if (_upload)
    _upload(static_cast<int>(_target - _held.data()), _row,
            std::span(_texels).subspan(ROW * static_cast<std::size_t>(_row), ROW * static_cast<std::size_t>(rows)));
  _row += rows;
  if (_row < PICTURE_PAGE.y) return;
  *_target = {.page = _coming, .seen = _frame};
  _layers[static_cast<std::size_t>(_coming)] = static_cast<float>(_target - _held.data());
  _coming = -1, _target = nullptr;
}

void PictureMemory::Load(int page) {
  if (_coming >= 0 && _coming != page) HandOver(PICTURE_PAGE.y);
  if (_coming < 0) {
    Layer* layer = FreeLayer();
    if (!layer) {
      if (!std::exchange(_isFull, true)) Log::Error("more pictures are seen at once than there is room for");
      return;
    }
    Begin(page, *layer);
  }
  HandOver(PICTURE_PAGE.y);
  _late += _frame > 1;
}

void PictureMemory::Prepare(PageSet expected) {
  if (_coming >= 0) {
    using namespace std::chrono_literals;
    if (!_unpacking.valid() || _unpacking.wait_for(0s) == std::future_status::ready) HandOver(SLICE);
    return;
  }
  const PageSet missing = Touch(expected);
  if (Layer* layer = missing ? FreeLayer() : nullptr) Begin(std::countr_zero(missing), *layer);
}

PageSet PictureMemory::Touch(PageSet pages) {
  PageSet missing = 0;
  for (; pages; pages &= pages - 1) {
    const int page = std::countr_zero(pages);
    if (Layer* layer = Find(page))
      layer->seen = _frame;
    else
      missing |= PageSet{1} << page;
  }
  return missing;
}

void PictureMemory::Show(PageSet seen) {
  ++_frame;
  for (PageSet missing = Touch(seen); missing; missing &= missing - 1) Load(std::countr_zero(missing));
  Prepare(ExpectedPages());
}
