// On a picture that covers the whole screen, or darkens it. While it does, what lies behind stands
// still: one picture of all that is shown, and nothing there is drawn anew.
#pragma once

#include "engine/core/node.h"

namespace engine {

class Cover : public Component {};

}  // namespace engine
