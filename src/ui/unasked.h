// A window has come by itself: whoever is tapping just now can't have seen it yet, and would close
// it unread, or say yes to what he was never asked.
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
