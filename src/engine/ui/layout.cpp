#include "engine/ui/layout.h"

#include "engine/core/behind.h"
#include "engine/core/loop.h"
#include "engine/draw/font.h"
#include "engine/ui/widgets.h"

namespace engine {

FIELDS(Layout, Root, padding, gap, align, fit_width, fit_height)
FIELDS(Row, Layout, stretch, mirror)
FIELDS(Column, Layout, stretch)
FIELDS(Grid, Layout, cell, columns, lines)
FIELDS(Fitter, Layout, max_size)
FIELDS(LayoutItem, Root, grow, min_size, preferred, outside)

namespace {

std::vector<Ptr<Layout>> waiting;
bool placing = false;

int Depth(const Node* node) {
  int depth = 0;
  for (; node; node = node->parent()) depth++;
  return depth;
}

// The natural size of an object, for this width if it is given.
Vec2 NaturalSizeOf(Node* node, float width) {
  for (Component* c : node->components()) {
    if (auto* text = dynamic_cast<Text*>(c)) return text->Measure(text->style().wrap ? width : 0);
    if (auto* layout = dynamic_cast<Layout*>(c)) return layout->NeededSize(width);
  }
  for (Component* c : node->components())
    if (auto* graphic = dynamic_cast<Graphic*>(c)) {
      Vec2 size = graphic->ContentSize();
      if (size.x > 0 && size.y > 0) return size;
    }
  // An object that only wraps a container is as large as the container.
  for (const Node* n = node; n->ChildCount() == 1;) {
    n = n->Child(0);
    if (auto* rows = n->Get<Layout>()) return rows->NeededSize(width);
  }
  return node->size();
}

struct Child {
  Node* node;
  LayoutItem* item;

  float grow() const { return item ? item->grow : 0; }
  // The preferred width. Labels are only measured if nothing else determines it.
  float PreferredWidth(float room = 0) const {
    float own = item && item->preferred.x > 0 ? item->preferred.x : NaturalSizeOf(node, room).x;
    return item ? std::max(own, item->min_size.x) : own;
  }
  float PreferredHeight(float width) const {
    float own = item && item->preferred.y > 0 ? item->preferred.y : NaturalSizeOf(node, width).y;
    return item ? std::max(own, item->min_size.y) : own;
  }
  // The distances from the container's left and top edges.
  void SetRect(float left, float top, Vec2 size) const {
    Placement p = node->placement();
    p.anchor_min = p.anchor_max = {0, 1};
    p.size = size;
    if (item) item->given = size;
    p.place = {std::round(left) + p.pivot.x * size.x, -std::round(top) - (1 - p.pivot.y) * size.y};
    if (p != node->placement()) node->SetPlacement(p);
  }
};

std::vector<Child> LayoutChildren(const Node* node) {
  std::vector<Child> children;
  children.reserve(node->children().size());
  for (Node* n : node->children()) {
    if (!n->active() || n->destroyed()) continue;
    auto* item = n->Get<LayoutItem>();
    if (!item || !item->outside) children.push_back({n, item});
  }
  return children;
}

float SumHorizontal(const Edges& e) { return e.left + e.right; }
float SumVertical(const Edges& e) { return e.top + e.bottom; }

// Whether the object is a label that may be shortened, or a column of them.
bool CanShrink(const Node* node) {
  if (const auto* text = node->Get<Text>()) return text->style().shorten != Text::Shorten::kNone;
  const auto& inside = node->children();
  return node->Get<Column>() && !inside.empty() &&
         std::all_of(inside.begin(), inside.end(), CanShrink);
}

// Shrinks the labels that may be shortened, in proportion to their widths, by `excess` in all.
void ShrinkLabels(const std::vector<Child>& children, std::vector<float>& widths, float excess) {
  float labels = 0;
  for (size_t i = 0; i < children.size(); i++)
    if (CanShrink(children[i].node)) labels += widths[i];
  for (size_t i = 0; i < children.size(); i++)
    if (CanShrink(children[i].node)) widths[i] *= std::max(0.f, 1 - excess / labels);
}

// The widths of a row's children. If the row's own width isn't known yet, each has its preferred
// width.
std::vector<float> ChildWidths(const Row& row, const std::vector<Child>& children, float width) {
  std::vector<float> widths;
  float left = width - SumHorizontal(row.padding) - row.gap.x * float(int(children.size()) - 1),
        grow = 0;
  for (const Child& c : children) {
    bool grows = width > 0 && c.grow() > 0;
    widths.push_back(grows ? 0 : c.PreferredWidth());
    left -= widths.back();
    grow += grows ? c.grow() : 0;
  }
  for (size_t i = 0; i < children.size() && grow > 0; i++)
    if (children[i].grow() > 0)
      widths[i] = std::max({0.f, children[i].item->min_size.x, left * children[i].grow() / grow});
  if (width > 0 && left < 0) ShrinkLabels(children, widths, -left);
  return widths;
}

}  // namespace

// Lays out all changed containers, from the outermost inwards.
struct LayoutPass {
  static void Enqueue(Layout* layout) {
    if (layout->waiting_) return;
    layout->waiting_ = true;
    waiting.push_back(layout);
    behind::Redraw(layout->node());
  }

  static void FitAndPlaceChildren(Layout* layout) {
    layout->waiting_ = false;
    if (!layout->ActiveAndEnabled()) return;  // laid out when it is enabled again
    Node* node = layout->node();
    if (layout->fit_width || layout->fit_height) {
      Vec2 size = node->size(), needed = layout->NeededSize(layout->fit_width ? 0 : size.x);
      if (layout->fit_width) size.x = needed.x;
      if (layout->fit_height) size.y = needed.y;
      if (size != node->size()) node->SetSize(size);
      layout->waiting_ = false;
    }
    layout->PlaceChildren();
  }

  static void Run() {
    if (placing) return;
    placing = true;
    // Each round handles the containers that the last one has resized; there are only a few levels.
    for (int round = 0; !waiting.empty() && round < 50; round++) {
      std::vector<std::pair<int, Ptr<Layout>>> now;
      for (auto& layout : waiting)
        if (layout) now.emplace_back(Depth(layout->node()), layout);
      waiting.clear();
      std::stable_sort(now.begin(), now.end(),
                       [](const auto& a, const auto& b) { return a.first < b.first; });
      for (auto& [depth, layout] : now)
        if (layout && layout->waiting_)
          Guarded("layout", [&] { FitAndPlaceChildren(layout.get()); });
    }
    placing = false;
  }
};

void Layout::MarkDirty() {
  if (!node()) return;
  LayoutPass::Enqueue(this);
  // During the layout, the containers above are complete.
  if (placing) return;
  for (Node* n = node()->parent(); n; n = n->ChildCount() == 1 ? n->parent() : nullptr)
    if (auto* above = n->Get<Layout>()) return above->MarkDirty();
}

void LayoutItem::Resized() {
  if (placing) return;
  const Vec2 size = node()->size();
  auto* around = node()->parent() ? node()->parent()->Get<Layout>() : nullptr;
  if (!around || outside || grow > 0) return;
  const Placement& p = node()->placement();
  for (float Vec2::*side : {&Vec2::x, &Vec2::y})
    if (p.anchor_min.*side == p.anchor_max.*side && size.*side != given.*side)
      preferred.*side = given.*side = size.*side;
  around->MarkDirty();
}

Vec2 Row::NeededSize(float width) {
  auto children = LayoutChildren(node());
  auto widths = ChildWidths(*this, children, width);
  Vec2 size{gap.x * float(std::max(0, int(children.size()) - 1)), 0};
  for (size_t i = 0; i < children.size(); i++) {
    size.x += widths[i];
    size.y = std::max(size.y, children[i].PreferredHeight(widths[i]));
  }
  return size + Vec2{SumHorizontal(padding), SumVertical(padding)};
}

void Row::PlaceChildren() {
  auto children = LayoutChildren(node());
  Vec2 room = node()->size();
  auto widths = ChildWidths(*this, children, room.x);
  float left = room.x - SumHorizontal(padding) - gap.x * float(int(children.size()) - 1);
  for (float w : widths) left -= w;
  float across = align.x, x = padding.left;
  if (mirror && fonts::IsRightToLeft()) {
    std::reverse(children.begin(), children.end());
    std::reverse(widths.begin(), widths.end());
    if (across == 0) across = 1;
    x = padding.right;
  }
  x += std::max(0.f, left) * across;
  const float high = room.y - SumVertical(padding);
  for (size_t i = 0; i < children.size(); i++) {
    float h = stretch ? high : children[i].PreferredHeight(widths[i]);
    children[i].SetRect(x, padding.top + (high - h) * align.y, {widths[i], h});
    x += widths[i] + gap.x;
  }
}

Vec2 Column::NeededSize(float width) {
  auto children = LayoutChildren(node());
  float inner = std::max(0.f, width - SumHorizontal(padding));
  Vec2 size{0, gap.y * float(std::max(0, int(children.size()) - 1))};
  for (const Child& c : children) {
    if (width <= 0) size.x = std::max(size.x, c.PreferredWidth());
    size.y += c.PreferredHeight(inner);
  }
  return {width > 0 ? width : size.x + SumHorizontal(padding), size.y + SumVertical(padding)};
}

void Column::PlaceChildren() {
  auto children = LayoutChildren(node());
  Vec2 room = node()->size();
  float wide = room.x - SumHorizontal(padding), grow = 0;
  float left = room.y - SumVertical(padding) - gap.y * float(int(children.size()) - 1);
  std::vector<Vec2> sizes;
  for (const Child& c : children) {
    float w = stretch ? wide : std::min(c.PreferredWidth(wide), wide);
    sizes.push_back({w, c.grow() > 0 ? 0 : c.PreferredHeight(w)});
    left -= sizes.back().y;
    grow += c.grow();
  }
  for (size_t i = 0; i < children.size() && grow > 0; i++)
    if (children[i].grow() > 0)
      sizes[i].y = std::max({0.f, children[i].item->min_size.y, left * children[i].grow() / grow});
  float y = padding.top + (grow > 0 ? 0 : std::max(0.f, left) * align.y);
  for (size_t i = 0; i < children.size(); i++) {
    children[i].SetRect(padding.left + (wide - sizes[i].x) * align.x, y, sizes[i]);
    y += sizes[i].y + gap.y;
  }
}

int Grid::ColumnCount(float room, int count) const {
  if (lines > 0) return (count + lines - 1) / lines;
  if (columns > 0) return columns;
  if (room <= 0 || cell.x <= 0) return std::max(1, count);
  return std::max(1, int((room + gap.x) / (cell.x + gap.x)));
}

Vec2 Grid::NeededSize(float width) {
  int count = int(LayoutChildren(node()).size()),
      across = ColumnCount(width - SumHorizontal(padding), count);
  int rows = lines > 0 ? std::min(count, lines) : (count + across - 1) / across;
  return {width > 0 ? width : SumHorizontal(padding) + float(across) * (cell.x + gap.x) - gap.x,
          SumVertical(padding) + std::max(0.f, float(rows) * (cell.y + gap.y) - gap.y)};
}

void Grid::PlaceChildren() {
  auto children = LayoutChildren(node());
  int count = int(children.size());
  if (count == 0) return;
  float room = node()->size().x - SumHorizontal(padding);
  int across = ColumnCount(room, count);
  int rows = lines > 0 ? std::min(count, lines) : (count + across - 1) / across;
  Vec2 size = cell;
  if (size.x <= 0) size.x = (room + gap.x) / float(across) - gap.x;
  float left = room - float(across) * (size.x + gap.x) + gap.x;
  float below = node()->size().y - SumVertical(padding) - float(rows) * (size.y + gap.y) + gap.y;
  for (int i = 0; i < count; i++) {
    int column = lines > 0 ? i / lines : i % across, row = lines > 0 ? i % lines : i / across;
    if (lines > 0 && align.x == 1) column = across - 1 - column;  // columns begin at the right edge
    children[size_t(i)].SetRect(
        padding.left + left * align.x + float(column) * (size.x + gap.x),
        padding.top + std::max(0.f, below) * align.y + float(row) * (size.y + gap.y), size);
  }
}

// A grid that begins where reading begins: on the right in Arabic.
class ReadingGrid : public Grid {
 public:
  void PlaceChildren() override {
    Grid::PlaceChildren();
    if (!fonts::IsRightToLeft()) return;
    const float width = node()->size().x;
    for (Node* child : node()->children()) {
      Placement p = child->placement();
      if (!child->active() || p.anchor_min.x != 0) continue;
      p.place.x = width - padding.right + padding.left - p.place.x + (2 * p.pivot.x - 1) * p.size.x;
      child->SetPlacement(p);
    }
  }
};
FIELDS(ReadingGrid, Grid)

// A row in a scrolling area. If there is more room than the children need, those that can grow
// share it.
class FillingRow : public Row {
 public:
  Vec2 NeededSize(float width) override {
    constexpr float kWidest = 1.35f;  // limit for the growth
    Vec2 size = Row::NeededSize(width);
    if (width <= 0 && node()->parent())
      size.x = std::max(size.x, std::min(size.x * kWidest, node()->parent()->size().x));
    return size;
  }
};
FIELDS(FillingRow, Row)

// If there isn't enough room, its children overlap, like five stars on a small treasure.
class OverlappingRow : public Row {
 public:
  void PlaceChildren() override {
    const auto children = LayoutChildren(node());
    float left = node()->size().x - SumHorizontal(padding);
    for (const Child& c : children) left -= c.PreferredWidth();
    gap.x = std::min(0.f, left / float(std::max(1, int(children.size()) - 1)));
    Row::PlaceChildren();
  }
};
FIELDS(OverlappingRow, Row)

Vec2 Fitter::NeededSize(float width) {
  Vec2 size;
  for (Component* c : node()->components())
    if (auto* text = dynamic_cast<Text*>(c)) {
      if (width <= 0) width = max_size.x;
      size = text->Measure(text->style().wrap ? width : 0);
    } else if (auto* graphic = dynamic_cast<Graphic*>(c)) {
      size = graphic->ContentSize();
    }
  if (max_size.x > 0) size.x = std::min(size.x, max_size.x);
  if (max_size.y > 0) size.y = std::min(size.y, max_size.y);
  return size;
}

void LayOutAllNow() { LayoutPass::Run(); }

namespace {
const bool hooked = [] {
  loop::On(Phase::kLayout, "layout", &LayoutPass::Run);
  return true;
}();
}  // namespace

}  // namespace engine
