// Lights that fly from destroyed pieces to the monster, and the number of waves in a move.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class objHitLight : public UI {
 public:
  List<Ptr<Image>> imgLight;                 // the light and its tail
  static void Launch(Vec3 from, int color);  // from a position in the world
  void Frame() override;

 private:
  Vec2 from, bend;
  double begun = 0;
};

class ComboWord : public UI {
 public:
  List<Ptr<Image>> imgNum;
  void Show();

 private:
  Sequence FloatAndHide();
};

}  // namespace ostravel
