// Messages to the player from layers below `ui`, which can't open windows. `ui` shows them.
#pragma once

#include "services/on.h"

namespace ostravel {

struct Message {
  // kError has an error code; kAlert stays until it is closed
  enum Kind { kToast, kError, kAlert };
  Kind kind;
  std::string text;
};

}  // namespace ostravel
