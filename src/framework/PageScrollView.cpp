#include "framework/PageScrollView.h"

#include "engine/Layout.h"
#include "engine/Pointer.h"

int PageScrollView::Count() const {
  const float width = object->Size().x;
  return width > 0 ? 1 + static_cast<int>(std::lround(Range().x / width)) : 1;
}

void PageScrollView::ChangePage(int page, bool isShowAnim) {
  Layout::Rebuild(object);
  page = std::clamp(page, 0, Count() - 1);
  _turn = GlideTo({static_cast<float>(page) * object->Size().x, 0}, isShowAnim ? .25f : 0);
  if (std::exchange(_page, page) != page) turned(page);
}

void PageScrollView::OnFrame() {
  ScrollView::OnFrame();
  const float apart = Offset().x - static_cast<float>(_page) * object->Size().x;
  const bool isLeftBetweenPages = std::abs(apart) > 1 && !_turn.IsPlaying() && !Pointer::Get().isDown;
  if (isLeftBetweenPages) ChangePage(_page);  // a finger had stopped it
}

void PageScrollView::OnEndDrag(const PointerEvent& event) {
  ScrollView::OnEndDrag(event);
  const float pulled = Offset().x / object->Size().x - static_cast<float>(_page);
  const int pages = std::max(1, static_cast<int>(std::abs(pulled) + .5f));
  ChangePage(std::abs(pulled) <= .125f ? _page : pulled > 0 ? _page + pages : _page - pages);
}

EXPORT_CLASS(PageScrollView)
