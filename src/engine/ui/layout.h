// Containers that place their children. Layout runs once a frame, before drawing, and only for
// containers that changed; ForceLayout places everything at once.
#pragma once

#include "engine/draw/canvas.h"

namespace engine {

// Where children stand in the room that is left: 0 start (left, top), 0.5 middle, 1 end.
struct Alignment {
  float x = 0, y = 0;
  bool operator==(const Alignment&) const = default;
};

class Layout : public Component {
 public:
  Edges padding;
  Vec2 gap;
  Alignment align;
  bool fit_width = false, fit_height = false;  // the container takes the size of its content

  void Changed();  // after setting a field while running
  // The size that the children need; 0 stands for a width that is still open.
  virtual Vec2 Needed(float width = 0) = 0;
  virtual void Place() = 0;

  void Enabled() override { Changed(); }
  void Resized() override { Changed(); }
  void ChildrenChanged() override { Changed(); }

 private:
  friend struct LayoutPass;
  bool waiting_ = false;
};

// Children in a line, from the left or from the top. Each child has its given or its natural size;
// the room that is left over goes to children that grow. In Arabic a row begins at the right.
class Row : public Layout {
 public:
  Row() { align.y = 0.5f; }
  bool stretch = false;  // children are as high as the row
  bool mirror = true;    // in Arabic; off where the order itself tells something
  Vec2 Needed(float width = 0) override;
  void Place() override;
};
class Column : public Layout {
 public:
  bool stretch = true;  // children are as wide as the column
  Vec2 Needed(float width = 0) override;
  void Place() override;
};

class Grid : public Layout {
 public:
  Vec2 cell{100, 100};  // a width of 0 shares the room among the columns
  int columns = 0;      // 0: as many as fit
  int lines = 0;        // more than 0: fills columns from the top, each with so many lines
  Vec2 Needed(float width = 0) override;
  void Place() override;

 private:
  int Columns(float room, int count) const;
};

// Gives an object the size of its own picture or text.
class Fitter : public Layout {
 public:
  Fitter() { fit_width = fit_height = true; }
  Vec2 max_size;  // 0: endless
  Vec2 Needed(float width = 0) override;
  void Place() override {}
};

// What a child asks of the container around it. A size that code gives the child counts from then
// on.
class LayoutItem : public Component {
 public:
  float grow = 0;
  Vec2 min_size;
  Vec2 preferred;        // 0: natural
  bool outside = false;  // the container doesn't place this child
  Vec2 given;            // the size that the container gave
  void Resized() override;
};

void ForceLayout(Node* node);

}  // namespace engine
