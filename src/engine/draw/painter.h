// Collects textured triangles, and draws them in as few batches as their order allows. Components
// use it in Paint; nothing else in the game draws.
#pragma once

#include <span>

#include "engine/core/geometry.h"
#include "engine/draw/picture.h"

struct SDL_Rect;
struct SDL_Texture;

namespace engine {

class Patches;

// Variants of a picture's colours.
enum class ColorEffect : uint8_t {
  kNormal,
  kGrey,   // grey, such as a disabled button
  kLight,  // additive, for glows
};

struct Vertex {
  Vec2 at;  // in the matrix' space
  Vec2 uv;  // 0 to 1, from the upper left corner of the texture
  Color color;
};

class Painter {
 public:
  Painter();
  ~Painter();

  // Transform and colour for everything that follows.
  void SetMatrix(const Matrix& to_world) { matrix_ = view_ * to_world; }
  void SetTint(Color tint) { tint_ = tint.Alpha(tint.a * strength_); }
  void SetColorEffect(ColorEffect effect) { effect_ = effect; }

  // A rectangle with a part of a texture; `uv` has its left, top, width and height as shares.
  void Quad(const Ref<Texture>& texture, const Rect& at, const Rect& uv);
  void Fill(const Rect& at, Color color);
  void Stroke(Vec2 from, Vec2 to, float width);  // with soft edges
  void Triangles(const Ref<Texture>& texture, std::span<const Vertex> vertices,
                 std::span<const int> indices);
  // A sprite that fills the rectangle, with its slices if it has any.
  void Sprite(const engine::Sprite& sprite, const Rect& at, Vec2 slice_scale = {1, 1});

  // Clips to a rectangle in the world until PopClip. Clips can be nested.
  void PushClip(const Rect& world);
  // Clips to one side of each line, to which `inward` points. In the matrix' space.
  struct Side {
    Vec2 at, inward;
  };
  void PushClip(std::span<const Side> sides);
  void PopClip();
  // Clips everything until EndMask to the opaque part of the sprite.
  void BeginMask(const engine::Sprite& mask, const Matrix& to_world, const Rect& at);
  void EndMask();

  bool IsVisible(const Rect& at) const;     // whether a rectangle in the matrix' space is visible
  float PixelsPerUnit() const;              // for sharp text
  int Batches() const { return batches_; }  // of the last frame
  void Reset();                             // call before the renderer is destroyed

 private:
  friend class Screen;
  friend class Scene;
  struct Point;  // a vertex in pixels
  struct Work;   // what is to be drawn
  void BeginFrame(Vec2 pixels);
  void SetView(const Matrix& to_pixels);
  // What was drawn before the last call may have a lower resolution while the view moves.
  void AllowLowResSoFar();
  // Passes on the position of everything that was drawn.
  void FetchTexturesAndReportPiecesTo(Patches& patches);
  // Draws the frame, or only these parts. May be called several times for a frame.
  void Submit(SDL_Texture* target, std::span<const SDL_Rect> parts = {});
  void Polygon(const Ref<Texture>& texture, std::span<const Point> corners);
  Point MakePoint(Vec2 at, Vec2 uv, Color color) const;

  Matrix view_;  // from the world to pixels, which count from the upper left corner
  Matrix matrix_;
  Color tint_;
  float strength_ = 1;  // opacity of the surrounding groups
  ColorEffect effect_ = ColorEffect::kNormal;
  int batches_ = 0;
  std::unique_ptr<Work> work_;
};

}  // namespace engine
