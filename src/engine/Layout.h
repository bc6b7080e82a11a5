#pragma once
#include "engine/Object.h"

// Where the pieces of a window lie. Anchored rectangles need nothing of this. A row, column or grid places the
// children of its object one after the other:
//
//   <Column spacing="12" padding="28" childWidth="Stretch" FitSize.height="true">
//
// - Inactive children take no room. A child anchored over a span (anchor="fill") is no part of the group: a background.
// - A child keeps its scale out of it, so a pressed button moves nobody.
// - Switched off, a group leaves its children where they are.
// All of it is computed in every frame, before the tasks that wait for the end of the frame.
class Layout {
 public:
  static void Step();  // the frame loop only
  // At once: sizes and places of the object and everything below it are right when this returns.
  static void Rebuild(Object* object);
  // Puts a child `at` that far from the left (axis 0) or from the top (1) of a parent as large as `room`.
  static void Put(Object& child, int axis, float at, float extent, float room);
};

// Something that takes part: first all say what they need, leaves first, then all give room, from the root.
class LayoutPart : public Component {
 public:
  explicit LayoutPart(bool isFit = false) : _isFit(isFit) {}
  void OnEnabled() override;
  void OnDisabled() override;

 protected:
  friend class Layout;
  virtual void Measure([[maybe_unused]] int axis) {}
  virtual void Arrange([[maybe_unused]] int axis) {}

 private:
  int _depth = 0;
  bool _isFit;  // measured after the group of the same object
};

// How large a group makes its children: as they are, as what they show needs, or filling the room of the group, which
// they share along its direction.
enum class ChildSize { Own, Content, Stretch };

class LayoutGroup : public LayoutPart {
 public:
  glm::vec2 spacing{0, 0};
  std::vector<float> padding;  // all sides; or left and right, top and bottom; or left, top, right, bottom
  glm::vec2 align{.5f, .5f};   // where the children gather: 0 left or bottom, 1 right or top
  ChildSize childWidth = ChildSize::Own, childHeight = ChildSize::Own;
  FIELDS_OF(Component, spacing, padding, align, childWidth, childHeight)

  float ContentSize(int axis) const override { return _content[axis]; }
  glm::vec2 Before() const;  // padding at the left and top
  glm::vec2 After() const;   // at the right and bottom

 protected:
  std::span<Object* const> Members() const;  // valid until the next call
  ChildSize Mode(int axis) const { return axis == 0 ? childWidth : childHeight; }

  glm::vec2 _content{0, 0};
};

class LayoutLine : public LayoutGroup {
 public:
  explicit LayoutLine(int direction) : _direction(direction) {}

 protected:
  void Measure(int axis) override;
  void Arrange(int axis) override;

 private:
  int _direction;
};
class Row final : public LayoutLine {
 public:
  Row() : LayoutLine(0) {}
};
class Column final : public LayoutLine {
 public:
  Column() : LayoutLine(1) {}
};

// Cells of one size, line by line from the top. Each line gathers where `align` says.
class Grid final : public LayoutGroup {
 public:
  glm::vec2 cell{100, 100};
  int columns = 0, rows = 0;  // 0: as many columns as the width holds
  FIELDS_OF(LayoutGroup, cell, columns, rows)

  int Columns() const;  // as it stands now

 protected:
  void Measure(int axis) override;
  void Arrange(int axis) override;
};

// Makes its object as large as what it shows: a text, or the children of its group.
class FitSize final : public LayoutPart {
 public:
  FitSize() : LayoutPart(true) {}
  bool width = false, height = false;
  glm::vec2 max{0, 0};  // 0: no limit
  FIELDS_OF(Component, width, height, max)

 protected:
  void Measure(int axis) override;
};

// As large as the screen. The root of an interface.
class Canvas final : public LayoutPart {
 public:
  void OnEnabled() override;

 protected:
  void Measure(int axis) override;
};

// Fills its parent but for what a notch or a system bar may cover.
class SafeArea final : public LayoutPart {
 public:
  void OnEnabled() override;

 protected:
  void Measure(int axis) override;
};
