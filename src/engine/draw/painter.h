// Puts textured triangles on the screen, in as few batches as their order allows. Components get
// the painter in Paint; nothing else in the game draws.
#pragma once

#include <span>

#include "engine/core/geometry.h"
#include "engine/draw/picture.h"

struct SDL_Rect;
struct SDL_Texture;

namespace engine {

class Patches;

// How a picture's colours are taken.
enum class Look : uint8_t {
  kNormal,
  kGrey,   // without colour, as a button that can't be used
  kLight,  // added to what lies below: glows
};

struct Vertex {
  Vec2 at;  // in the space of the matrix
  Vec2 uv;  // 0 to 1, from the upper left corner of the texture
  Color color;
};

class Painter {
 public:
  Painter();
  ~Painter();

  // All that follows is placed by the matrix and multiplied by the colour.
  void SetMatrix(const Matrix& to_world) { matrix_ = view_ * to_world; }
  void SetTint(Color tint) { tint_ = tint.Alpha(tint.a * strength_); }
  void SetLook(Look look) { look_ = look; }

  // A rectangle with a part of a texture; `uv` has its left, top, width and height as shares.
  void Quad(const Ref<Texture>& texture, const Rect& at, const Rect& uv);
  void Fill(const Rect& at, Color color);
  void Stroke(Vec2 from, Vec2 to, float width);  // with soft edges
  void Triangles(const Ref<Texture>& texture, std::span<const Vertex> vertices,
                 std::span<const int> indices);
  // A sprite stretched over the rectangle, by its slices where it has some.
  void Sprite(const engine::Sprite& sprite, const Rect& at, Vec2 slice_scale = {1, 1});

  // Only what lies in the rectangle (of the world) is drawn until Pop. Clips nest.
  void PushClip(const Rect& world);
  // Only what lies beyond the lines, on the side that `inward` points to. In the matrix' space.
  struct Side {
    Vec2 at, inward;
  };
  void PushClip(std::span<const Side> sides);
  void PopClip();
  // What is drawn until the end shows only where the sprite is opaque.
  void BeginMask(const engine::Sprite& mask, const Matrix& to_world, const Rect& at);
  void EndMask();

  bool Sees(const Rect& at) const;          // a rectangle in the matrix' space
  float PixelsPerUnit() const;              // of the matrix' space, for sharp text
  int Batches() const { return batches_; }  // of the last frame
  void Forget();                            // before the renderer goes

 private:
  friend class Screen;
  friend class Scene;
  struct Point;  // a vertex in pixels
  struct Work;   // what is to be drawn
  void Begin(Vec2 pixels);
  void SetView(const Matrix& to_pixels);
  // Tells what lies where on the screen.
  void Tell(Patches& patches);
  // Draws all of the frame, or only these parts. May be called again for the same frame.
  void Submit(SDL_Texture* target, std::span<const SDL_Rect> parts = {});
  void Polygon(const Ref<Texture>& texture, std::span<const Point> corners);
  Point At(Vec2 at, Vec2 uv, Color color) const;

  Matrix view_;  // from the world to pixels, which count from the upper left corner
  Matrix matrix_;
  Color tint_;
  float strength_ = 1;  // of the groups around what is drawn
  Look look_ = Look::kNormal;
  int batches_ = 0;
  std::unique_ptr<Work> work_;
};

}  // namespace engine
