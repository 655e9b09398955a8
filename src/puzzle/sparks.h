// All that flies over a board for a moment: sparks, splinters, beams, numbers. Each is thrown once
// and then only drawn, by a formula of its age; the layer costs nothing while it is empty.
#pragma once

#include "engine/draw/canvas.h"
#include "puzzle/field_board.h"

namespace ostravel {

// Places and sizes are in cells.
struct Spark {
  Ref<Sprite> sprite{};
  Vec2 at{}, speed{}, pull{};  // a second, and a second squared
  float drag = 0;              // it loses so much of its speed
  Vec2 from{1, 1}, to{};       // sizes; it grows fast and ends slowly
  float turn = 0, spin = 0;
  Color color{};
  float life = 0.5f, delay = 0;
  float hold = 0;      // so long, as a share of its life, it keeps its strength
  bool light = true;   // glows
  float hinge = 0.5f;  // of its width: what turns and grows does so around this place
  float flaps = 0;     // a second, of a wing
  double born = 0;     // set by the layer
  Vec2 At(float age) const;
};

class Sparks : public Graphic {
 public:
  static Ptr<Sparks> Over(const Ptr<FieldBoard>& board);
  void Throw(Spark spark);
  void Shake(float strength, float delay = 0);  // the whole board, in cells
  int Count() const { return flying.Count(); }
  void Wake() override;
  void Frame() override;
  void Paint(Painter& painter) override;

 private:
  List<Spark> flying;
  Vec2 rest;  // of the board
  float strength = 0;
  double shaken = 0, enlivened = 0;
  int stirred = 0;
  void Sway();
  void Enliven();
};

}  // namespace ostravel
