// The component of what players read at any moment, such as a window's title: messages that pass by
// keep clear of it.
#pragma once

#include "engine/core/node.h"

namespace engine {

class KeptClear : public Component {
 public:
  Rect Area() const;  // in the world; of a label that of its letters
};

}  // namespace engine
