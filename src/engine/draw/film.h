// Films of moving figures: a picture of each moment, taken when it is first shown. Among hundreds
// on a map a figure then costs one rectangle of a shared texture, and not a dozen parts of its own.
// Only the files of this folder use films.
#pragma once

#include "engine/draw/painter.h"

namespace engine {

class Film {
 public:
  // Gets what a figure draws: triangles of one texture after another.
  using Sink =
      std::function<void(const Ref<Texture>&, std::span<const Vertex>, std::span<const int>)>;

  // The film's pixels for each unit, for a figure that is drawn so large; 0: the figure is too near
  // for a film.
  static float SharpnessFor(float pixels_per_unit);

  // The film of a figure's movement in this skin. `box` is what the figure covers at any moment, in
  // units.
  static std::shared_ptr<Film> Of(const std::shared_ptr<const void>& figure, const void* motion,
                                  const std::string& skin, float length, const Rect& box,
                                  float sharpness);

  static void Forget();  // the renderer lost all films
  static void Tidy();    // gives the films' memory back when nobody sees one any more

  float sharpness() const { return sharpness_; }
  bool Lost() const;  // the film's texture is gone: ask for a new film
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
      figure_;  // lives as long as its film, so that no other figure takes its address
  float length_ = 0, sharpness_ = 1;
  Rect box_;
  int width_ = 0, height_ = 0, edition_ = 0;
  std::vector<Shot> shots_;
};

}  // namespace engine
