// Films of moving figures: a picture of each moment, taken when it is first shown. Among hundreds
// on a map a figure then costs one rectangle of a shared texture, and not a dozen parts of its own.
// For the files of this folder.
#pragma once

#include "engine/draw/painter.h"

namespace engine {

class Film {
 public:
  // Gets what a figure draws: triangles of one texture after another.
  using Sink =
      std::function<void(const Ref<Texture>&, std::span<const Vertex>, std::span<const int>)>;

  // Pixels a unit of the film for a figure that is drawn so large; 0: it is too near for one.
  static float SharpnessFor(float pixels_per_unit);

  // One for each movement and skin. `box` is what it covers at any moment, in units.
  static std::shared_ptr<Film> Of(const std::shared_ptr<const void>& figure, const void* motion,
                                  const std::string& skin, float length, const Rect& box,
                                  float sharpness);

  static void Forget();  // the renderer lost them all
  static void Tidy();    // gives their memory back when nobody sees one any more

  float sharpness() const { return sharpness_; }
  bool Lost() const;  // with its texture: ask for a new one
  int MomentAt(float time) const;
  float TimeOf(int moment) const;
  // False while there is no picture of the moment.
  bool Paint(Painter& painter, int moment, Vec2 flip) const;
  void Take(int moment, const std::function<void(const Sink&)>& draw);

 private:
  struct Shot {
    Ref<Texture> page;
    int x = 0, y = 0;
  };
  std::shared_ptr<const void>
      figure_;  // lives as long as its film, so that no other takes its place
  float length_ = 0, sharpness_ = 1;
  Rect box_;
  int width_ = 0, height_ = 0, edition_ = 0;
  std::vector<Shot> shots_;
};

}  // namespace engine
