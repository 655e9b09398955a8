// Finds a place for passing messages where they hide no title, hint or other message.
#pragma once

#include "ui/ui.h"

namespace ostravel {

// Moves `place` down until it covers no such text. Texts of the message itself are ignored.
Rect AvoidOverlap(Rect place, const Node* message);

}  // namespace ostravel
