// A scrolling area that the mouse's wheel can pull, too: at an end, one more turn asks for what
// lies beyond.
#pragma once

#include "engine/ui/widgets.h"
#include "state/forward.h"

namespace ostravel {

class WheelScroll : public Scroll {
 public:
  enum Way { kDown = -1, kUp = 1 };
  bool OnWheel(float steps) override;
  // Whether the wheel was turned this way since the last call.
  bool TakeTurn(Way way);

 private:
  int turned_ = 0;
};

}  // namespace ostravel
