// Blocks taps for half a second after a window opened without a tap: a tap meant for something else
// must not close or confirm it.
#pragma once

#include "services/core.h"
#include "services/time_manager.h"
#include "ui/popup.h"
#include "ui/ui_manager.h"

namespace ostravel {

inline void BlockTapsBriefly() {
  constexpr float kGlance = 0.5f;
  if (auto cover = Core::ui()->Over<OverBlocker>())
    Core::time()->Invoke(Handler(cover.get(), &Over::Close), kGlance);
}

}  // namespace ostravel
