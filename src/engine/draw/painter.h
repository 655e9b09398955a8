// Puts textured triangles on the screen, in as few batches as their order allows. Components get it
// in Paint; nothing else in the game draws.
#pragma once

#include <span>

#include "engine/core/geometry.h"
#include "engine/draw/picture.h"

namespace engine {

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
  // All that follows is placed by the matrix and multiplied by the colour.
  void SetMatrix(const Matrix& to_world) { matrix_ = to_world; }
  void SetTint(Color tint) { tint_ = tint; }
  void SetLook(Look look) { look_ = look; }

  // A rectangle with a part of a texture; `uv` has its left, top, width and height as shares.
  void Quad(const Ref<Texture>& texture, const Rect& at, const Rect& uv);
  void Fill(const Rect& at, Color color);
  void Triangles(const Ref<Texture>& texture, std::span<const Vertex> vertices,
                 std::span<const int> indices);
  // A sprite stretched over the rectangle, by its slices where it has some.
  void Sprite(const engine::Sprite& sprite, const Rect& at, Vec2 slice_scale = {1, 1});

  // Only what lies in the rectangle (of the world) is drawn until Pop. They nest.
  void PushClip(const Rect& world);
  void PopClip();
  // What is drawn until the end shows only where the sprite is opaque.
  void BeginMask(const engine::Sprite& mask, const Matrix& to_world, const Rect& at);
  void EndMask();

  const Rect& Visible() const { return visible_; }  // of the world, to skip what nobody sees
  int Batches() const { return batches_; }          // of the last frame

 private:
  friend class Screen;
  Matrix matrix_;
  Color tint_;
  Look look_ = Look::kNormal;
  Rect visible_;
  int batches_ = 0;
};

}  // namespace engine
