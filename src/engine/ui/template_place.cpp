#include "engine/ui/template_place.h"

#include "engine/draw/font.h"
#include "engine/draw/text.h"
#include "engine/ui/layout.h"
#include "engine/ui/widgets.h"

namespace engine {
namespace {

// Sets an axis of the placement. Without a size it fills the parent.
void SetAxis(const Axis& axis, float natural, const float* pivot, Placement& p, float Vec2::*of) {
  float size = axis.size >= 0 ? axis.size : natural, low = axis.low, high = axis.high;
  if (size < 0 || axis.side == Side::kFill) {
    low += axis.side == Side::kHigh ? 0 : axis.shift;
    high += axis.side == Side::kHigh ? axis.shift : axis.side == Side::kLow ? 0 : -axis.shift;
    float at = pivot ? *pivot : 0.5f;
    p.anchor_min.*of = 0;
    p.anchor_max.*of = 1;
    p.pivot.*of = at;
    p.size.*of = -(low + high);
    p.place.*of = low * (1 - at) - high * at;
    return;
  }
  float edge = axis.side == Side::kLow ? 0.f : axis.side == Side::kHigh ? 1.f : 0.5f;
  float at = pivot ? *pivot : edge;
  p.anchor_min.*of = p.anchor_max.*of = edge;
  p.pivot.*of = at;
  p.size.*of = size;
  p.place.*of =
      (edge == 1 ? -(axis.shift + high) : axis.shift + (edge == 0 ? low : 0)) + (at - edge) * size;
}

// With `mirror`, the placement for languages that are read from right to left.
Placement MirrorIfNeeded(Placement p, bool mirror) {
  if (!mirror || !fonts::IsRightToLeft()) return p;
  const float left = p.anchor_min.x;
  p.anchor_min.x = 1 - p.anchor_max.x;
  p.anchor_max.x = 1 - left;
  p.pivot.x = 1 - p.pivot.x;
  p.place.x = -p.place.x;
  return p;
}

}  // namespace

void ReadAlignment(Attributes& a, Axis& x, Axis& y) {
  bool center = false;
  for (const std::string& word : a.Words("at")) {
    if (word == "left")
      x.side = Side::kLow;
    else if (word == "right")
      x.side = Side::kHigh;
    else if (word == "bottom")
      y.side = Side::kLow;
    else if (word == "top")
      y.side = Side::kHigh;
    else if (word == "wide")
      x.side = Side::kFill;
    else if (word == "tall")
      y.side = Side::kFill;
    else if (word == "fill")
      x.side = y.side = Side::kFill;
    else if (word == "center")
      center = true;
    else
      a.problems.push_back("at=\"" + word + "\"");
  }
  if (center && x.side == Side::kOpen) x.side = Side::kMiddle;
  if (center && y.side == Side::kOpen) y.side = Side::kMiddle;
}

namespace {

// The natural size of a picture, if only one side or none is given.
Vec2 NaturalSize(Node* node, const Axis& x, const Axis& y) {
  auto* graphic = node->Get<Graphic>();
  Vec2 size = graphic ? graphic->ContentSize() : Vec2();
  auto* image = dynamic_cast<Image*>(graphic);
  if (size.x <= 0 || size.y <= 0 || (image && image->sprite() && image->sprite()->sliced()))
    return size;
  if (x.size >= 0) return {x.size, x.size * size.y / size.x};
  if (y.size >= 0) return {y.size * size.x / size.y, y.size};
  return size;
}

}  // namespace

void ReadPlace(Attributes& a, const Class* around, bool root, bool instance,
               std::vector<TagWork>& work) {
  static const Class &layout = ClassOf<Layout>(), &scroll = ClassOf<Scroll>();
  bool given = false;
  for (const char* name : {"at", "x", "y", "w", "h", "margin", "pivot", "anchors"})
    given = given || a.Has(name);
  bool is_layout = a.type && a.type->Is(layout);
  bool outside = a.Flag("outside");
  bool placed_by_parent = around && around->Is(layout) && !outside;
  // A layout in a scrolling area is as high as its content, so it begins at the top.
  if (around && around->Is(scroll) && is_layout && !a.Has("at")) a.Default("at", "top");

  Axis x, y;
  ReadAlignment(a, x, y);
  x.size = a.Number("w", -1);
  y.size = a.Number("h", -1);
  x.shift = a.Number("x");
  y.shift = a.Number("y");
  Edges margin = a.Sides("margin");
  x.low = margin.left, x.high = margin.right, y.low = margin.bottom, y.high = margin.top;
  std::optional<Vec2> pivot;
  if (a.Has("pivot")) pivot = a.Pair("pivot");

  float grow = a.Number("grow");
  Vec2 min = a.Pair("min");
  Vec2 wanted{std::max(0.f, x.size), std::max(0.f, y.size)};
  if (outside || grow > 0 || min != Vec2() || ((placed_by_parent || root) && wanted != Vec2()))
    work.push_back([=](Node* node, Component*) {
      auto* item = node->GetOrAdd<LayoutItem>();
      item->grow = grow;
      item->min_size = min;
      item->preferred = wanted;
      item->outside = outside;
    });
  if (placed_by_parent) {
    if (pivot) work.push_back([p = *pivot](Node* node, Component*) { node->SetPivot(p); });
    return;
  }
  if (instance && !given) return;

  const bool mirror = a.Flag("mirror");
  if (a.Has("anchors")) {
    // As shares of the parent: left, bottom, right, top.
    Edges n = a.Sides("anchors");
    const Vec2 at = pivot.value_or(Vec2{0.5f, 0.5f});
    Placement p{{n.top, n.right}, {n.bottom, n.left}, at, {}, {}};
    p.size = {-(margin.left + margin.right), -(margin.bottom + margin.top)};
    p.place = {margin.left * (1 - at.x) - margin.right * at.x,
               margin.bottom * (1 - at.y) - margin.top * at.y};
    work.push_back([=](Node* node, Component*) { node->SetPlacement(MirrorIfNeeded(p, mirror)); });
    return;
  }
  // A row at an edge has the size of its content.
  auto fits = [&](const Axis& axis) {
    return is_layout && axis.size < 0 && axis.side != Side::kOpen && axis.side != Side::kFill;
  };
  bool fit_x = fits(x), fit_y = fits(y);
  bool natural = a.type && !a.type->Is(ClassOf<Text>()) &&
                 (a.type->Is(ClassOf<Graphic>()) ||
                  (a.type->Is(ClassOf<Touchable>()) && !a.type->Is(scroll) && a.Has("sprite")));
  // A scrolling area opens where reading begins, with room for its bar at the other side.
  const bool scrolled = is_layout && around && around->Is(scroll);
  const bool turns_itself = is_layout && a.type->Is(ClassOf<Row>());
  work.push_back([=](Node* node, Component* c) {
    if (scrolled && !turns_itself && fonts::IsRightToLeft()) {
      Edges& padding = static_cast<Layout*>(c)->padding;
      std::swap(padding.left, padding.right);
    }
    Vec2 own{-1, -1};
    if (natural) own = NaturalSize(node, x, y);
    if (instance) own = node->size();
    if (natural && own.x <= 0) own = {-1, -1};
    if (fit_x) own.x = 0;
    if (fit_y) own.y = 0;
    if (fit_x || fit_y) {
      auto* container = static_cast<Layout*>(c);
      container->fit_width = fit_x;
      container->fit_height = fit_y;
    }
    Placement p;
    SetAxis(x, own.x, pivot ? &pivot->x : nullptr, p, &Vec2::x);
    SetAxis(y, own.y, pivot ? &pivot->y : nullptr, p, &Vec2::y);
    node->SetPlacement(MirrorIfNeeded(p, mirror || scrolled));
  });
}

}  // namespace engine
