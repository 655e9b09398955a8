// Finds a place for passing messages where they hide no title, hint or other message.
#pragma once

#include "ui/ui.h"

namespace ostravel {

// Moves `wanted` down until it covers no such text. Texts of the message itself are ignored.
Rect PlaceClearOfText(Rect wanted, const Node* message);

}  // namespace ostravel
