// The bubble with what a player feels, over his castle, field or march.
#pragma once

#include "engine/core/geometry.h"
#include "state/forward.h"

namespace ostravel {

class EmojiControl {
 public:
  Vec3 EMOJI_POSITION{0, 160, 0};  // from the object

  void ShowEmoji(const Json& /*param*/, const Ptr<Node>& /*parent*/) {}
};

}  // namespace ostravel
