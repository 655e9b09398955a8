// Films of animated figures: each moment is drawn once into a shared texture. Then a figure among
// hundreds on the map costs one rectangle, not a dozen parts. Only for the files of this folder.
#pragma once

#include "engine/draw/painter.h"

namespace engine {

class Film {
 public:
  // Receives the triangles of a figure, texture by texture.
  using Sink =
      std::function<void(const Ref<Texture>&, std::span<const Vertex>, std::span<const int>)>;

  // Resolution of the film for a figure at this scale; 0 if it is too large for a film.
  static float SharpnessOrZero(float pixels_per_unit);

  // The film of an animation with this skin. `box` is its bounding box in units.
  static std::shared_ptr<Film> Of(const std::shared_ptr<const void>& figure, const void* motion,
                                  const std::string& skin, float length, const Rect& box,
                                  float sharpness);

  static void ForgetAll();           // the renderer has lost all films
  static void ReleaseAllIfNoneUsedLately();  // frees all memory after a while without use

  float sharpness() const { return sharpness_; }
  bool IsDroppedOrLost() const;  // the texture is gone: request a new film
  int MomentAt(float time) const;
  float TimeOf(int moment) const;
  // False if there is no picture of this moment yet.
  bool Paint(Painter& painter, int moment, Vec2 flip) const;
  void TryCaptureShot(int moment, const std::function<void(const Sink&)>& draw);

 private:
  struct Shot {
    Ref<Texture> page;
    int x = 0, y = 0;
  };
  std::shared_ptr<const void>
      figure_;  // kept alive, so that no other figure can have the same address
  float length_ = 0, sharpness_ = 1;
  Rect box_;
  int width_ = 0, height_ = 0, edition_ = 0;
  std::vector<Shot> shots_;
};

}  // namespace engine
