// A scrolling area in which turning the mouse's wheel beyond an end requests more records.
#pragma once

#include "engine/ui/widgets.h"
#include "state/forward.h"

namespace ostravel {

class WheelScroll : public Scroll {
 public:
  enum Way { kDown = -1, kUp = 1 };
  bool OnWheel(float steps) override;
  // Whether the wheel was turned this way since the last call.
  bool ConsumeWheelStep(Way way);

 private:
  int turned_ = 0;
};

}  // namespace ostravel
