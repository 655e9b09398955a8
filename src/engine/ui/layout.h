// Containers that place their children. Only changed containers are laid out, once a frame before
// drawing; LayOutAllNow does it at once.
#pragma once

#include "engine/draw/canvas.h"

namespace engine {

// The position in the remaining space: 0 start (left, top), 0.5 middle, 1 end.
struct Alignment {
  float x = 0, y = 0;
  bool operator==(const Alignment&) const = default;
};

class Layout : public Component {
 public:
  Edges padding;
  Vec2 gap;
  Alignment align;
  bool fit_width = false, fit_height = false;  // takes the size of its content

  void MarkDirty();  // call after changing a field
  // The size that the children need; `width` is 0 if it isn't known yet.
  virtual Vec2 NeededSize(float width = 0) = 0;
  virtual void PlaceChildren() {}

  void Enabled() override { MarkDirty(); }
  void Resized() override { MarkDirty(); }
  void ChildrenChanged() override { MarkDirty(); }

 private:
  friend struct LayoutPass;
  bool waiting_ = false;
};

// Children in a line, from the left or from the top, with their given or natural size. Those that
// can grow share the remaining space. In Arabic a row begins at the right.
class Row : public Layout {
 public:
  Row() { align.y = 0.5f; }
  bool stretch = false;  // children get the row's height
  bool mirror = true;    // in Arabic; off if the order has a meaning
  Vec2 NeededSize(float width = 0) override;
  void PlaceChildren() override;
};
class Column : public Layout {
 public:
  bool stretch = true;  // children get the column's width
  Vec2 NeededSize(float width = 0) override;
  void PlaceChildren() override;
};

class Grid : public Layout {
 public:
  Vec2 cell{100, 100};  // with a width of 0, the columns share the space
  int columns = 0;      // 0: as many as fit
  int lines = 0;        // if it isn't 0, fills columns from the top with this number of lines each
  Vec2 NeededSize(float width = 0) override;
  void PlaceChildren() override;

 private:
  int ColumnCount(float room, int count) const;
};

// Fits an object to its own picture or text.
class Fitter : public Layout {
 public:
  Fitter() { fit_width = fit_height = true; }
  Vec2 max_size;  // 0 for no limit
  Vec2 NeededSize(float width = 0) override;
};

// Settings of a child for its container. A size that is set by code replaces the preferred one.
class LayoutItem : public Component {
 public:
  float grow = 0;
  Vec2 min_size;
  Vec2 preferred;        // 0 for the natural size
  bool outside = false;  // the container ignores this child
  Vec2 given;            // the size set by the container
  void Resized() override;
};

void LayOutAllNow();

}  // namespace engine
