// Cameras, canvases, and everything on a canvas. A canvas draws its objects in tree order: parents
// below their children, later siblings above earlier ones. Setters request a redraw; plain fields
// take effect with the next one.
#pragma once

#include "engine/core/node.h"
#include "engine/draw/painter.h"

namespace engine {

// A camera that looks straight at the world. Cameras draw in the order of their depth, each with
// its own layers.
class Camera : public Component {
 public:
  float half_height = 540;  // half the height of the visible part of the world
  int depth = 0;
  uint32_t layers = ~0u;      // a bit for each layer
  Rect viewport{0, 0, 1, 1};  // share of the screen
  bool clear = false;         // clears its part of the screen first
  Color background{0, 0, 0, 1};

  static Camera* Main();
  void LateFrame() override;
  Vec2 ScreenToWorld(Vec2 pixel) const;
  Vec2 WorldToScreen(Vec2 world) const;
  Matrix ToPixels() const;  // to pixels from the upper left corner

 private:
  Matrix drawn_;
};

// The root of an interface. It is at least 1920 by 1080 units, and larger in the direction in which
// the screen has more.
class Canvas : public Component {
 public:
  int order = 0;       // a higher order is in front
  Ptr<Camera> camera;  // null for the whole screen
  void Wake() override;
  void LateFrame() override;
  void FitToScreen();
};

// A canvas in the world with a fixed position and size: a label over a building, the lines and
// footprints of the map. Sorted like a WorldSprite.
class WorldCanvas : public Component {
 public:
  int sorting_layer = 0, sorting_order = 0;
};

// Opacity and touch of a whole subtree.
class Group : public Component {
 public:
  float alpha() const { return alpha_; }
  void SetAlpha(float alpha);
  bool touchable() const { return touchable_; }
  void SetTouchable(bool on);  // false: taps go to what is behind
  void CopyFrom(const Component& original) override;

 private:
  float alpha_ = 1;
  bool touchable_ = true;
};

// Clips its children to the object's rectangle, or to the opaque part of its picture.
class Mask : public Component {
 public:
  bool by_picture = false;
  bool show_picture = true;
};

// Base of everything that is drawn on a canvas.
class Graphic : public Component {
 public:
  bool touch = false;         // can be found under a finger
  bool touch_opaque = false;  // only where the picture is opaque

  Color color() const { return color_; }
  void SetColor(Color color);
  void SetAlpha(float alpha) { SetColor(color_.Alpha(alpha)); }
  ColorEffect color_effect() const { return effect_; }
  void SetColorEffect(ColorEffect effect);

  // In the object's own space. Matrix, tint (its colour) and colour effect are set before.
  virtual void Paint(Painter& painter) = 0;
  virtual Rect LocalRect() const;                  // area for taps, in its own space
  virtual bool TakesTouchAt(Vec2 local);           // the point is in the area
  virtual Vec2 ContentSize() const { return {}; }  // for layouts
  void CopyFrom(const Component& original) override;

 protected:
  // Call this when ContentSize changes, so that the container is laid out again.
  void ContentSizeChanged() {
    if (!node()) return;
    for (Component* c : node()->components()) c->ChildrenChanged();
    if (!node()->parent()) return;
    for (Component* c : node()->parent()->components()) c->ChildrenChanged();
  }
  Color color_;
  ColorEffect effect_ = ColorEffect::kNormal;
};

class Image : public Graphic {
 public:
  enum class Fill : uint8_t { kNone, kLeft, kRight, kBottom, kTop, kClock, kCounterClock };

  const Ref<Sprite>& sprite() const { return sprite_; }
  void SetSprite(Ref<Sprite> sprite);    // a sliced sprite is stretched by its slices
  void SetFill(Fill from, float share);  // draws only a share of the picture, 0 to 1
  void SetFillAmount(float share) { SetFill(fill_ == Fill::kNone ? Fill::kLeft : fill_, share); }
  float FillAmount() const { return share_; }
  bool keep_aspect = false;
  bool tiled = false;
  Vec2 slice_scale{1, 1};

  void Paint(Painter& painter) override;
  bool TakesTouchAt(Vec2 local) override;
  Vec2 ContentSize() const override;
  void CopyFrom(const Component& original) override;

 private:
  Rect PictureRect() const;
  Ref<Sprite> sprite_;
  Fill fill_ = Fill::kNone;
  float share_ = 1;
};

// Draws nothing, but takes taps in its rectangle.
class TouchArea : public Graphic {
 public:
  TouchArea() { touch = true; }
  void Paint(Painter&) override {}
};

// A sprite in the world, sorted by layer, then order, then depth (a higher z is behind), then tree
// order.
class WorldSprite : public Component {
 public:
  int sorting_layer = 0;
  int sorting_order = 0;
  const Ref<Sprite>& sprite() const { return sprite_; }
  void SetSprite(Ref<Sprite> sprite);
  Color color() const { return color_; }
  void SetColor(Color color);
  bool flip_x = false, flip_y = false;
  Vec2 draw_size;            // 0: the sprite's own size
  bool inside_mask = false;  // only visible inside a WorldMask
  bool touch = false;        // can be found under a finger
  bool touch_opaque = false;
  virtual void Paint(Painter& painter);
  virtual Rect LocalRect() const;
  virtual bool TakesTouchAt(Vec2 local);
  void CopyFrom(const Component& original) override;

 protected:
  Ref<Sprite> sprite_;
  Color color_;
};

class WorldMask : public Component {
 public:
  Ref<Sprite> sprite;
};

// Many small sprites under one object (footprints, terrain), drawn in one batch for each texture.
class SpriteBatch : public Graphic {
 public:
  struct One {
    Ref<Sprite> sprite;
    Vec2 at;  // position of the sprite's pivot
    float turn = 0;
    float scale = 1;
    Color color{};
  };
  List<One> sprites;
  void RequestRedraw();  // call after any change of `sprites`
  void Paint(Painter& painter) override;
};

// A line through points, drawn with stretched copies of a sprite.
class Line : public Graphic {
 public:
  List<Vec2> points;
  float width = 8;
  float phase = 0;  // offset of the pattern along the line
  Ref<Sprite> sprite;
  void Paint(Painter& painter) override;
};

}  // namespace engine
