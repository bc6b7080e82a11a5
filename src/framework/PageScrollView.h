#pragma once
#include "engine/ScrollView.h"

// Pages side by side, each as wide as the view, or one above the other. A short pull turns to the next one:
//
//   <PageScrollView bind="pages" size="720 800"> <Row> <Node size="720 800"> ... </Node> <Node size="720 800"> ...
class PageScrollView final : public ScrollView {
 public:
  PageScrollView() { horizontal = true, vertical = inertia = false; }

  float Threshold = 0;  // how far a pull has to go; 0: an eighth of a page
  float AnimTime = .25f;
  FIELDS_OF(ScrollView, Threshold, AnimTime)

  Signal<int> turned;   // to another page, when it begins to move
  Signal<int> arrived;  // on a page, perhaps the one from before
  int Page() const { return _page; }
  int Count() const;
  void ChangePage(int page, bool isShowAnim = true);  // beyond an end it is the last one there
  void SetStop(bool stop);                            // no finger and nobody else turns a page

  void OnFrame() override;
  void OnEndDrag(const PointerEvent& event) override;

 private:
  int Axis() const { return horizontal ? 0 : 1; }
  float Extent() const { return object->Size()[Axis()]; }
  int _page = 0;
  Tween _turn;
};
using ScrollPage = PageScrollView;
