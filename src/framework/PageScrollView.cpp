#include "framework/PageScrollView.h"

#include "engine/Layout.h"
#include "engine/Pointer.h"

int PageScrollView::Count() const {
  return Extent() > 0 ? 1 + static_cast<int>(std::lround(Range()[Axis()] / Extent())) : 1;
}

void PageScrollView::ChangePage(int page, bool isShowAnim) {
  if (!IsEnabled()) return;
  Layout::Rebuild(object);
  page = std::clamp(page, 0, Count() - 1);
  glm::vec2 offset{0, 0};
  offset[Axis()] = static_cast<float>(page) * Extent();
  _turn = GlideTo(offset, isShowAnim ? AnimTime : 0);
  if (std::exchange(_page, page) != page) turned(page);
  if (_turn.IsPlaying())
    _turn.OnDone([this] { arrived(_page); });
  else
    arrived(page);
}
void PageScrollView::SetStop(bool stop) {
  Stop();
  SetEnabled(!stop);
}

void PageScrollView::OnFrame() {
  ScrollView::OnFrame();
  const float apart = Offset()[Axis()] - static_cast<float>(_page) * Extent();
  const bool isLeftBetweenPages = std::abs(apart) > 1 && !_turn.IsPlaying() && Pointer::Count() == 0;
  if (isLeftBetweenPages) ChangePage(_page);  // a finger had stopped it
}

void PageScrollView::OnEndDrag(const PointerEvent& event) {
  ScrollView::OnEndDrag(event);
  if (IsDragged()) return;  // by another finger
  const float pulled = Offset()[Axis()] / Extent() - static_cast<float>(_page);
  const float least = Threshold > 0 ? Threshold / Extent() : .125f;
  const int pages = std::max(1, static_cast<int>(std::abs(pulled) + .5f));
  ChangePage(std::abs(pulled) <= least ? _page : pulled > 0 ? _page + pages : _page - pages);
}

EXPORT_CLASS(PageScrollView)
