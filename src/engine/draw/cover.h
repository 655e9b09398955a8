// The component of a picture that covers the whole screen, or darkens it. Meanwhile what lies
// behind the picture stands still: it is not drawn at all, or as one picture, a little out of
// focus, that is taken anew once a second while something changes.
#pragma once

#include "engine/core/node.h"

namespace engine {

class Cover : public Component {
 public:
  bool opaque = false;  // nothing shines through
};

}  // namespace engine
