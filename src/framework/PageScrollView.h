#pragma once
#include "engine/ScrollView.h"

// Pages side by side, each as wide as the view. A short pull turns to the next one:
//
//   <PageScrollView bind="pages" size="720 800"> <Row> <Node size="720 800"> ... </Node> <Node size="720 800"> ...
class PageScrollView final : public ScrollView {
 public:
  PageScrollView() { horizontal = true, vertical = inertia = false; }

  Signal<int> turned;  // to another page, when it begins to move
  int Page() const { return _page; }
  int Count() const;
  void ChangePage(int page, bool isShowAnim = true);  // beyond an end it is the last one there

  void OnFrame() override;
  void OnEndDrag(const PointerEvent& event) override;

 private:
  int _page = 0;
  Tween _turn;
};
