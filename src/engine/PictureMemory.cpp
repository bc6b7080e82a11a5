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
    if (layer.seen < _frame && (!least || rank(layer) < rank(*least))) least = &layer;
  return least;
}

void PictureMemory::Begin(int page, Layer& layer) {
  layer = {.page = page, .seen = _frame - 1, .coming = std::make_unique<Coming>()};
  if (!_upload) return;
  constexpr std::size_t SIZE = ROW * PICTURE_PAGE.y;
  Coming& coming = *layer.coming;
  coming.texels = std::unique_ptr<std::byte[]>(new std::byte[SIZE]);
  const std::string name = fmt::format("page/{}", page);
  const std::span<std::byte> texels(coming.texels.get(), SIZE);
  coming.unpacking = StepsBeside([&coming, name, reader = std::make_shared<PackReader>(GamePack(), name, texels)] {
    const bool isMore = reader->Next();
    if (!isMore && !reader->IsSound()) Log::Error("no pictures of {0} in the pack", name);
    coming.unpacked = isMore ? static_cast<int>(reader->Done() / ROW) : PICTURE_PAGE.y;
    return isMore;
  });
}

void PictureMemory::HandOver(Layer& layer, int end) {
  if (_upload) {
    const Coming& coming = *layer.coming;
    coming.unpacking.Until([&] { return coming.unpacked >= end; });
    const auto from = ROW * static_cast<std::size_t>(layer.rows), to = ROW * static_cast<std::size_t>(end);
    _upload(static_cast<int>(&layer - _held.data()), layer.rows, {coming.texels.get() + from, to - from});
  }
  layer.rows = end;
  if (end == PICTURE_PAGE.y) {
    layer.coming.reset();
    _gaps &= ~(PageSet{1} << layer.page);
  }
  if (!(_gaps >> layer.page & 1))
    _layers[static_cast<std::size_t>(layer.page)] = static_cast<float>(&layer - _held.data());
}

void PictureMemory::Load(int page, int rows) {
  _late += _frame > 1;
  Layer* layer = Find(page);
  if (!layer) {
    layer = FreeLayer();
    if (!layer) {
      if (!std::exchange(_isFull, true)) Log::Error("more pictures are seen at once than there is room for");
      return;
    }
    Begin(page, *layer);
  }
  layer->seen = _frame;
  HandOver(*layer, rows);
}

void PictureMemory::Prepare() {
  const auto layer = std::ranges::find_if(_held, [](const Layer& l) { return l.coming != nullptr; });
  if (layer != _held.end()) {
    const int end = std::min(layer->rows + SLICE, PICTURE_PAGE.y);
    if (!_upload || layer->coming->unpacked >= end) HandOver(*layer, end);
    return;
  }
  const PageSet gaps = _gaps & ~ComingPages();
  for (PageSet rest = gaps ? gaps : ExpectedPages() & ~ComingPages(); rest; rest &= rest - 1) {
    const int page = std::countr_zero(rest);
    if (Find(page)) continue;
    if (Layer* free = FreeLayer(); free && !IsExpected(free->page)) Begin(page, *free);
    return;
  }
}

void PictureMemory::Show(PageSet seen, const std::function<PageRows()>& rows) {
  ++_frame;
  _gaps = (_gaps & seen) | (seen & ComingPages());
  PageSet missing = 0;
  for (PageSet rest = seen & ~_gaps; rest; rest &= rest - 1) {
    const int page = std::countr_zero(rest);
    Layer* layer = Find(page);
    if (layer) layer->seen = _frame;
    if (!layer || layer->coming) missing |= PageSet{1} << page;
  }
  const PageRows shown = missing && rows ? rows() : PageRows{};
  for (; missing; missing &= missing - 1) {
    const int page = std::countr_zero(missing);
    const int end = rows ? std::min<int>(shown[static_cast<std::size_t>(page)], PICTURE_PAGE.y) : PICTURE_PAGE.y;
    if (const Layer* layer = Find(page); !layer || layer->rows < end) Load(page, end);
  }
  Prepare();
}
