// Moves pieces with the finger.
#pragma once

#include "engine/ui/pointer.h"
#include "state/forward.h"

namespace ostravel {

class InputHandler : public Touchable {
 public:
  bool Wants(const Touch& touch) const override;
  int TouchPriority(Vec2 moved) const override;
  void OnDown(const Touch& touch) override;
  void OnMove(const Touch& touch) override;
  void OnUp(const Touch& touch, bool inside) override;
  void OnLost() override;
};

}  // namespace ostravel
