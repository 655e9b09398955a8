// Where a message that passes by hides nothing that players read: no title, no hint, no other news.
#pragma once

#include "ui/ui.h"

namespace ostravel {

// The place, moved down as far as it takes. What belongs to the message itself doesn't count.
Rect AvoidOverlap(Rect place, const Node* message);

}  // namespace ostravel
