// Marks a picture that covers or darkens the whole screen. The nodes behind it aren't drawn, or only
// as a single, slightly blurred picture, which is renewed once a second if something changes.
#pragma once

#include "engine/core/node.h"

namespace engine {

class Cover : public Component {
 public:
  bool opaque = false;  // nothing behind it is visible
};

}  // namespace engine
