#pragma once
#include "engine/Log.h"
#include "engine/RecycleList.h"

// A list of records in a RecycleList; its `columns` make a grid of it.
struct VerticalScrollView {
  // `action` takes the row's component, or the Object, and the number of the record.
  template <class Items, class F>
  static void SetData(RecycleList& view, const Items* list, F action) {
    if (!list) Log::Info("传入的列表不能为空");
    if (list && list->empty()) Log::Info("传入的列表长度不能为0");
    const std::size_t count = list ? list->size() : 0;
    view.Show(count, std::move(action), static_cast<int>(count) == view.Count() ? RecycleList::STAY : 0);
  }
};

// Brings a child of the content into view.
struct ScrollRectExtensions {
  static Tween ScrollToItem(ScrollView& scroll, int itemIndex, float seconds = 0) {
    const auto& items = scroll.content->Children();
    if (items.empty()) return {};
    return scroll.ScrollTo(*items[static_cast<std::size_t>(std::clamp<int>(itemIndex, 0, std::ssize(items) - 1))],
                           seconds);
  }
};
