#include "engine/draw/canvas.h"

#include "engine/core/behind.h"
#include "engine/core/loop.h"
#include "engine/draw/screen.h"

namespace engine {

FIELDS(Camera, Root, half_height, depth, layers, viewport, clear, background)
FIELDS(Canvas, Root, order, camera)
FIELDS(WorldCanvas, Root, sorting_layer, sorting_order)
FIELDS(Group, Root)
FIELDS(Mask, Root, by_picture, show_picture)
FIELDS(Graphic, Root, touch, touch_opaque)
FIELDS(Image, Graphic, keep_aspect, tiled, slice_scale)
FIELDS(TouchArea, Graphic)
FIELDS(WorldSprite, Root, sorting_layer, sorting_order, flip_x, flip_y, draw_size, inside_mask,
       touch, touch_opaque)
FIELDS(WorldMask, Root, sprite)
FIELDS(SpriteBatch, Graphic)
FIELDS(Line, Graphic, points, width, phase, sprite)

namespace {

template <class T>
void SetAndRedrawIfChanged(const Component* of, T& field, const T& value) {
  if (field == value) return;
  field = value;
  behind::Redraw(of->node());
}

// Whether a picture that fills the rectangle is opaque at a point.
bool IsOpaqueAt(const Sprite& sprite, const Rect& at, Vec2 point) {
  if (!sprite.texture || at.w <= 0 || at.h <= 0) return false;
  float u = (point.x - at.x) / at.w, v = (at.top() - point.y) / at.h;
  return sprite.texture->IsTappableAt(sprite.x + int(u * float(sprite.w)),
                                      sprite.y + int(v * float(sprite.h)));
}

template <class F>
void PaintClipped(Painter& painter, std::initializer_list<Painter::Side> sides_of_area,
                  const F& paint) {
  painter.PushClip(std::span(sides_of_area.begin(), sides_of_area.size()));
  paint();
  painter.PopClip();
}

}  // namespace

// --- cameras and canvases

Camera* Camera::Main() { return Find<Camera>(); }

Matrix Camera::ToPixels() const {
  Vec2 size = Screen::Size();
  Rect view{viewport.x * size.x, viewport.y * size.y, viewport.w * size.x, viewport.h * size.y};
  float k = half_height > 0 ? view.h / (2 * half_height) : 1;
  Vec2 at = node()->WorldPosition().xy(), middle = view.center();
  return {k, 0, 0, -k, middle.x - at.x * k, size.y - middle.y + at.y * k};
}

void Camera::LateFrame() { SetAndRedrawIfChanged(this, drawn_, ToPixels()); }

Vec2 Camera::ScreenToWorld(Vec2 pixel) const {
  return ToPixels().Inverse() * Vec2{pixel.x, Screen::Size().y - pixel.y};
}

Vec2 Camera::WorldToScreen(Vec2 world) const {
  Vec2 at = ToPixels() * world;
  return {at.x, Screen::Size().y - at.y};
}

void Canvas::Wake() {
  application::OnResize.Add({this, &Canvas::FitToScreen});
  FitToScreen();
}

void Canvas::LateFrame() {
  if (camera) FitToScreen();
}

void Canvas::FitToScreen() {
  Vec2 units = Screen::Units(), at;
  float scale = 1;
  if (camera) {
    units = units * camera->viewport.size();
    units = units * std::max(1920 / units.x, 1080 / units.y);
    at = camera->node()->WorldPosition().xy();
    scale = 2 * camera->half_height / units.y;
  }
  if (node()->size() != units) node()->SetSize(units);
  if (node()->scale().x != scale) node()->SetScale(scale);
  if (node()->WorldPosition().xy() != at) node()->SetWorldPosition({at, node()->position().z});
}

void Group::SetAlpha(float alpha) {
  SetAndRedrawIfChanged(this, alpha_, std::clamp(alpha, 0.f, 1.f));
}
void Group::SetTouchable(bool on) { touchable_ = on; }
void Group::CopyFrom(const Component& original) {
  auto& from = static_cast<const Group&>(original);
  alpha_ = from.alpha_, touchable_ = from.touchable_;
}

// --- graphics

void Graphic::SetColor(Color color) { SetAndRedrawIfChanged(this, color_, color); }
void Graphic::SetColorEffect(ColorEffect effect) { SetAndRedrawIfChanged(this, effect_, effect); }
Rect Graphic::LocalRect() const { return node()->rect(); }
bool Graphic::TakesTouchAt(Vec2) { return true; }
void Graphic::CopyFrom(const Component& original) {
  auto& from = static_cast<const Graphic&>(original);
  color_ = from.color_, effect_ = from.effect_;
}

void Image::SetSprite(Ref<Sprite> sprite) {
  if (sprite_ == sprite) return;
  SetAndRedrawIfChanged(this, sprite_, sprite);
  ContentSizeChanged();
}
void Image::SetFill(Fill from, float share) {
  SetAndRedrawIfChanged(this, fill_, from);
  SetAndRedrawIfChanged(this, share_, std::clamp(share, 0.f, 1.f));
}
Vec2 Image::ContentSize() const { return sprite_ ? sprite_->size : Vec2(); }
void Image::CopyFrom(const Component& original) {
  Graphic::CopyFrom(original);
  auto& from = static_cast<const Image&>(original);
  sprite_ = from.sprite_, fill_ = from.fill_, share_ = from.share_;
}

namespace {

// A sprite that is only stretched horizontally has round ends, like a gauge.
bool StretchesOnlyHorizontally(const Sprite& sprite) {
  const Edges& s = sprite.slice;
  return s.left > 0 && s.right > 0 && s.top + s.bottom == 0;
}

// A gauge that is almost empty is drawn as a dot at its start, not as a thin slice.
Rect DotAtStart(const Node& bar, Rect r) {
  const Node* track = bar.parent();
  if (track && bar.position().x + r.center().x > track->rect().center().x) r.x = r.right() - r.h;
  r.w = r.h;
  return r;
}

}  // namespace

// The rectangle of the picture: all of the object's, or the part that fits its aspect ratio.
Rect Image::PictureRect() const {
  Rect r = node()->rect();
  if (sprite_ && r.w > 0 && r.w < r.h && StretchesOnlyHorizontally(*sprite_))
    return DotAtStart(*node(), r);
  if (!keep_aspect || !sprite_ || sprite_->size.x <= 0 || sprite_->size.y <= 0) return r;
  Vec2 size = sprite_->size * std::min(r.w / sprite_->size.x, r.h / sprite_->size.y);
  Vec2 middle = r.center();
  return {middle.x - size.x / 2, middle.y - size.y / 2, size.x, size.y};
}

bool Image::TakesTouchAt(Vec2 local) {
  if (!touch_opaque) return true;
  Rect at = PictureRect();
  if (!sprite_ || !at.Contains(local)) return false;
  return sprite_->sliced() || tiled || IsOpaqueAt(*sprite_, at, local);
}

void Image::Paint(Painter& painter) {
  Rect at = PictureRect();
  if (!painter.IsVisible(at)) return;
  auto paint = [&] {
    if (!sprite_) return painter.Fill(at, {});
    if (!tiled || sprite_->size.x < 1 || sprite_->size.y < 1)
      return painter.Sprite(*sprite_, at, slice_scale);
    Vec2 step = sprite_->size;
    PaintClipped(painter, {{{at.right(), at.y}, {-1, 0}}, {at.min(), {0, 1}}}, [&] {
      for (float y = at.top() - step.y; y > at.y - step.y; y -= step.y)
        for (float x = at.x; x < at.right(); x += step.x)
          painter.Sprite(*sprite_, {x, y, step.x, step.y});
    });
  };
  if (fill_ == Fill::kNone || share_ >= 1) return paint();
  if (share_ <= 0) return;

  auto within = [&](std::initializer_list<Painter::Side> sides) {
    PaintClipped(painter, sides, paint);
  };
  Vec2 end{at.x + at.w * share_, at.y + at.h * share_};
  Vec2 start{at.right() - at.w * share_, at.top() - at.h * share_};
  if (fill_ == Fill::kLeft) return within({{end, {-1, 0}}});
  if (fill_ == Fill::kRight) return within({{start, {1, 0}}});
  if (fill_ == Fill::kBottom) return within({{end, {0, -1}}});
  if (fill_ == Fill::kTop) return within({{start, {0, 1}}});
  // Clockwise from the top: one half, and then the part beyond it.
  float turn = fill_ == Fill::kClock ? 1 : -1, angle = share_ * 2 * 3.14159265f;
  Vec2 middle = at.center(), behind{-turn * std::cos(angle), std::sin(angle)};
  if (share_ <= 0.5f) return within({{middle, {turn, 0}}, {middle, behind}});
  within({{middle, {turn, 0}}});
  within({{middle, {-turn, 0}}, {middle, behind}});
}

// --- world

void WorldSprite::SetSprite(Ref<Sprite> sprite) { SetAndRedrawIfChanged(this, sprite_, sprite); }
void WorldSprite::SetColor(Color color) { SetAndRedrawIfChanged(this, color_, color); }
Rect WorldSprite::LocalRect() const {
  if (!sprite_) return {};
  Vec2 size = draw_size == Vec2() ? sprite_->size : draw_size;
  Vec2 pivot{flip_x ? 1 - sprite_->pivot.x : sprite_->pivot.x,
             flip_y ? 1 - sprite_->pivot.y : sprite_->pivot.y};
  return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
}
bool WorldSprite::TakesTouchAt(Vec2 local) {
  if (!touch_opaque || !sprite_) return true;
  Rect at = LocalRect();
  if (flip_x) local.x = 2 * at.center().x - local.x;
  if (flip_y) local.y = 2 * at.center().y - local.y;
  return IsOpaqueAt(*sprite_, at, local);
}
void WorldSprite::Paint(Painter& painter) {
  if (!sprite_) return;
  Rect at = LocalRect();
  if (flip_x) at = {at.right(), at.y, -at.w, at.h};
  if (flip_y) at = {at.x, at.top(), at.w, -at.h};
  painter.Sprite(*sprite_, at);
}
void WorldSprite::CopyFrom(const Component& original) {
  auto& from = static_cast<const WorldSprite&>(original);
  sprite_ = from.sprite_, color_ = from.color_;
}

// --- many sprites

void SpriteBatch::RequestRedraw() { behind::Redraw(node()); }
void SpriteBatch::Paint(Painter& painter) {
  Matrix here = node()->ToWorld();
  for (const One& one : sprites) {
    if (!one.sprite) continue;
    const Sprite& s = *one.sprite;
    painter.SetMatrix(here * Matrix::Compose(one.at, one.turn, {one.scale, one.scale}));
    painter.SetTint(color_ * one.color);
    painter.Sprite(s, {-s.pivot.x * s.size.x, -s.pivot.y * s.size.y, s.size.x, s.size.y});
  }
}

void Line::Paint(Painter& painter) {
  // Each part of the line is a row of copies, cut off at both ends.
  float step = sprite && sprite->size.y > 0 ? sprite->size.x * width / sprite->size.y : 0;
  float from = step > 0 ? std::fmod(phase, step) : 0;
  if (from > 0) from -= step;
  Matrix here = node()->ToWorld();
  for (size_t i = 0; i + 1 < points.size(); i++) {
    Vec2 a = points[int64_t(i)], way = points[int64_t(i + 1)] - a;
    float length = way.Length();
    if (length <= 0) continue;
    painter.SetMatrix(
        here * Matrix{way.x / length, way.y / length, -way.y / length, way.x / length, a.x, a.y});
    if (!painter.IsVisible({0, -width / 2, length, width})) {
      if (step > 0) from = from + std::ceil((length - from) / step) * step - length - step;
      continue;
    }
    if (step < 1) {
      painter.Stroke({0, 0}, {length, 0}, width);
      continue;
    }
    float x = from;
    for (; x < length; x += step) {
      float l = std::max(x, 0.f), r = std::min(x + step, length);
      if (r <= l) continue;
      const Sprite& s = *sprite;
      float tw = float(s.texture->width), th = float(s.texture->height), w = float(s.w);
      painter.Quad(s.texture, {l, -width / 2, r - l, width},
                   {(float(s.x) + (l - x) / step * w) / tw, float(s.y) / th,
                    (r - l) / step * w / tw, float(s.h) / th});
    }
    from = x - length - step;
  }
}

}  // namespace engine
