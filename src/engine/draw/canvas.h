// Cameras and canvases, and what stands on a canvas. A canvas draws its objects in tree order:
// parents below their children, later siblings above earlier ones. Setters ask for a new picture;
// plain fields show with the next one.
#pragma once

#include "engine/core/node.h"
#include "engine/draw/painter.h"

namespace engine {

// Looks straight at the world. Cameras draw in the order of their depth, each what is on its
// layers.
class Camera : public Component {
 public:
  float half_height = 540;  // of the world that it shows
  int depth = 0;
  uint32_t layers = ~0u;      // a bit for each layer
  Rect viewport{0, 0, 1, 1};  // share of the screen
  bool clear = false;         // fills its part of the screen first
  Color background{0, 0, 0, 1};

  static Camera* Main();
  void LateFrame() override;
  Vec2 ScreenToWorld(Vec2 pixel) const;
  Vec2 WorldToScreen(Vec2 world) const;
  Matrix ToPixels() const;  // from the world to pixels that count from the upper left corner

 private:
  Matrix drawn_;
};

// The root of an interface. Fits itself to the screen: 1920 by 1080 units, and more of what the
// screen has more of.
class Canvas : public Component {
 public:
  int order = 0;       // canvases with a higher order lie above
  Ptr<Camera> camera;  // none: the whole screen
  void Wake() override;
  void LateFrame() override;
  void Fit();
};

// Stands in the world and keeps its place and size: a label over a building, the lines and
// footprints of the map. Sorted among the WorldSprites as if it were a sprite.
class WorldCanvas : public Component {
 public:
  int sorting_layer = 0, sorting_order = 0;
};

// Strength and touch of a whole subtree.
class Group : public Component {
 public:
  float alpha() const { return alpha_; }
  void SetAlpha(float alpha);
  bool touchable() const { return touchable_; }
  void SetTouchable(bool on);  // false: taps reach what lies behind
  void CopyFrom(const Component& original) override;

 private:
  float alpha_ = 1;
  bool touchable_ = true;
};

// Children show only inside the object's rectangle, or where the object's own picture is opaque.
class Mask : public Component {
 public:
  bool by_picture = false;
  bool show_picture = true;
};

// Everything that is drawn on a canvas.
class Graphic : public Component {
 public:
  bool touch = false;         // takes part in the search for what is under a finger
  bool touch_opaque = false;  // only where the object's picture is not transparent

  Color color() const { return color_; }
  void SetColor(Color color);
  void SetAlpha(float alpha) { SetColor(color_.Alpha(alpha)); }
  Look look() const { return look_; }
  void SetLook(Look look);

  // In the object's own space: matrix, tint (its colour) and look are already set.
  virtual void Paint(Painter& painter) = 0;
  virtual Rect Area() const;                       // where it takes taps, in its own space
  virtual bool HitBy(Vec2 local);                  // the point already lies in the area
  virtual Vec2 NaturalSize() const { return {}; }  // for layouts
  void CopyFrom(const Component& original) override;

 protected:
  // Call this when NaturalSize changes: the row or column around the object makes room.
  void NaturalSizeChanged() {
    if (!node()) return;
    for (Component* c : node()->components()) c->ChildrenChanged();
    if (!node()->parent()) return;
    for (Component* c : node()->parent()->components()) c->ChildrenChanged();
  }
  Color color_;
  Look look_ = Look::kNormal;
};

class Image : public Graphic {
 public:
  enum class Fill : uint8_t { kNone, kLeft, kRight, kBottom, kTop, kClock, kCounterClock };

  const Ref<Sprite>& sprite() const { return sprite_; }
  void SetSprite(Ref<Sprite> sprite);    // a sliced sprite stretches by its slices
  void SetFill(Fill from, float share);  // only a share of the picture, 0 to 1
  void SetFillAmount(float share) { SetFill(fill_ == Fill::kNone ? Fill::kLeft : fill_, share); }
  float FillAmount() const { return share_; }
  bool keep_aspect = false;
  bool tiled = false;
  Vec2 slice_scale{1, 1};

  void Paint(Painter& painter) override;
  bool HitBy(Vec2 local) override;
  Vec2 NaturalSize() const override;
  void CopyFrom(const Component& original) override;

 private:
  Rect Shown() const;
  Ref<Sprite> sprite_;
  Fill fill_ = Fill::kNone;
  float share_ = 1;
};

// Draws nothing; takes taps for its rectangle.
class TouchArea : public Graphic {
 public:
  TouchArea() { touch = true; }
  void Paint(Painter&) override {}
};

// A sprite of the world: sorted by layer, then order, then depth (a higher z lies behind), then
// tree order, whatever its place in the tree.
class WorldSprite : public Component {
 public:
  int sorting_layer = 0;
  int sorting_order = 0;
  const Ref<Sprite>& sprite() const { return sprite_; }
  void SetSprite(Ref<Sprite> sprite);
  Color color() const { return color_; }
  void SetColor(Color color);
  bool flip_x = false, flip_y = false;
  Vec2 draw_size;            // 0: the sprite's own
  bool inside_mask = false;  // shows only where a WorldMask covers it
  bool touch = false;        // takes part in the search for what is under a finger
  bool touch_opaque = false;
  virtual void Paint(Painter& painter);
  virtual Rect Area() const;
  virtual bool HitBy(Vec2 local);
  void CopyFrom(const Component& original) override;

 protected:
  Ref<Sprite> sprite_;
  Color color_;
};

class WorldMask : public Component {
 public:
  Ref<Sprite> sprite;
};

// Many small sprites under one object (footprints, terrain), drawn in one batch a texture.
class SpriteBatch : public Graphic {
 public:
  struct One {
    Ref<Sprite> sprite;
    Vec2 at;  // where the sprite's pivot lies
    float turn = 0;
    float scale = 1;
    Color color{};
  };
  List<One> sprites;
  void Changed();  // after any change of `sprites`
  void Paint(Painter& painter) override;
};

// A line of a sprite's stretched copies through points, with its own width.
class Line : public Graphic {
 public:
  List<Vec2> points;
  float width = 8;
  float phase = 0;  // moves the pattern along the line
  Ref<Sprite> sprite;
  void Paint(Painter& painter) override;
};

}  // namespace engine
