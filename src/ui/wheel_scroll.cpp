#include "ui/wheel_scroll.h"

#include <utility>

#include "engine/ui/template.h"

namespace ostravel {

FIELDS(WheelScroll, Scroll)
OPTIONAL(WheelScroll, content, bar)

bool WheelScroll::OnWheel(float steps) {
  turned_ = steps > 0 ? kUp : kDown;
  return Scroll::OnWheel(steps);
}

bool WheelScroll::ConsumeWheelStep(Way way) { return std::exchange(turned_, 0) == way; }

}  // namespace ostravel
