#pragma once
#include <memory>

#include "engine/ScrollView.h"
#include "engine/ShowRows.h"

// A list of any length of which only the visible rows exist. Its first child is the row that is copied:
//
//   <RecycleList bind="_list" size="640 800" spacing="12"> <Use template="RankingListItem" anchor="fill top" size="0
//   96"/>
//
//   _list->Show(_rows.size(), [this](RankingListItem& row, int i) { row.Show(_rows[i]); });
//
// All rows are as large as the first one, unless `length` says otherwise. A row that leaves the view is switched off
// and shows another line later, so what it starts belongs to `active`.
class RecycleList final : public ScrollView {
 public:
  static constexpr int STAY = -1;

  glm::vec2 spacing{0, 0};
  glm::vec2 padding{0, 0};  // left and right, top and bottom
  float foot = 0;           // room after the last row, for what lies over the list there
  int columns = 1;          // lines, if it scrolls sideways
  FIELDS_OF(ScrollView, spacing, padding, foot, columns)

  // How long each row is along the way it scrolls; Show asks for all of them. For a single column.
  std::function<float(int line)> length;

  // Begins with line `first` at the start of the view, or stays where it is. `fill` takes the row's component, or the
  // Object, and the line.
  template <class F>
  void Show(std::size_t count, F fill, int first = 0) {
    using Row = typename detail::RowOf<F>::Type;
    ShowObjects(
        static_cast<int>(count),
        [fill = std::move(fill)](Object& row, int line) mutable { fill(*detail::AsRow<Row>(row), line); }, first);
  }
  void Refresh();  // fills the living rows anew
  Tween ScrollTo(int line, float seconds = 0);
  using ScrollView::ScrollTo;

  int Count() const { return _count; }
  int First() const { return _first; }                          // the first living row
  Object* Living(int line) const;                               // none if that line has no row now
  const std::vector<Object*>& Living() const { return _rows; }  // from First() on

  void OnCreated() override;
  void OnFrame() override;

 protected:
  void OnScrolled() override { Update(); }

 private:
  using Fill = std::function<void(Object&, int)>;
  void ShowObjects(int count, Fill fill, int first);
  void Update();
  int Along() const { return vertical ? 1 : 0; }
  glm::vec2 Cell() const;
  float PlaceOf(int line) const;  // from the start of the content
  float LengthOf(int line) const;
  std::pair<int, int> Seen() const;  // the first line in the view, and the first one after it
  void Put(Object& row, int line) const;

  Object* _sample = nullptr;
  std::shared_ptr<Fill> _fill;
  std::vector<float> _places;  // of rows with lengths of their own, and where one more would begin
  int _count = 0, _first = 0;
  std::vector<Object*> _rows, _spare, _next;
  bool _isStale = false;  // rows show what is no longer so
  bool _isFilling = false;
};
