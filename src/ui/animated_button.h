// Lets a button grow a little while a finger presses it.
#pragma once

#include "engine/ui/widgets.h"
#include "state/forward.h"

namespace ostravel {

class AnimatedButton : public Component {
 public:
  Vec3 originScale{1, 1, 1};

  void OnPointerDown();
  void OnPointerUp();
  void SetScale(float sx, float sy, bool animate);

  void Wake() override;
  void Start() override;
  void Disabled() override;

 private:
  void RestorePivot();
  Vec2 pivot;
  bool grown = false;  // under a finger
  bool moved = false;  // the pivot is in the middle for now
};

}  // namespace ostravel
