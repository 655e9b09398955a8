// Marks text that must stay readable, such as a window's title: messages avoid it.
#pragma once

#include "engine/core/node.h"

namespace engine {

class KeptClear : public Component {
 public:
  Rect Area() const;  // in the world; for a label the area of its letters
};

}  // namespace engine
