// Particles over a board: sparks, splinters, beams, numbers. Each is created once and then drawn by
// a formula of its age; an empty layer costs nothing.
#pragma once

#include "engine/draw/canvas.h"
#include "puzzle/field_board.h"

namespace ostravel {

// Positions and sizes are in cells.
struct Spark {
  Ref<Sprite> sprite{};
  Vec2 at{}, speed{}, pull{};  // position, speed and acceleration, in seconds
  float drag = 0;              // deceleration by friction
  Vec2 from{1, 1}, to{};       // sizes at start and end; the change is fast at first, then slow
  float turn = 0, spin = 0;
  Color color{};
  float life = 0.5f, delay = 0;
  float hold = 0;      // share of its life before it fades
  bool light = true;   // additive blending
  float hinge = 0.5f;  // centre of rotation and scaling, as a share of the width
  float flaps = 0;     // a second, for wings
  double born = 0;     // set by the layer
  Vec2 At(float age) const;
};

class Sparks : public Graphic {
 public:
  static Ptr<Sparks> Over(const Ptr<FieldBoard>& board);
  void AddSpark(Spark spark);
  void Shake(float strength, float delay = 0);  // shakes the whole board; the strength is in cells
  int Count() const { return flying.Count(); }
  void Wake() override;
  void Frame() override;
  void Paint(Painter& painter) override;

 private:
  List<Spark> flying;
  Vec2 rest;  // the board's normal position
  float strength = 0;
  double shaken = 0, enlivened = 0;
  int stirred = 0;
  void UpdateBoardShake();
  void WiggleOneBonusPiece();
};

}  // namespace ostravel
