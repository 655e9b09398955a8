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
  float drag = 0;              // so much speed the spark loses
  Vec2 from{1, 1}, to{};       // sizes at begin and end; the change is fast at first, then slow
  float turn = 0, spin = 0;
  Color color{};
  float life = 0.5f, delay = 0;
  float hold = 0;      // the share of its life before the spark begins to fade
  bool light = true;   // glows
  float hinge = 0.5f;  // the place, as a share of the width, around which the spark turns and grows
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
