// What lies behind a window that covers the screen. It lives on, but where it shines through it is
// drawn anew only once a second, while something changes there.
#pragma once

#include "engine/core/node.h"

namespace engine::behind {

void Set(const List<Ptr<Node>>& subtrees, bool seen);  // in place of those before
bool Has(const Node* node);
bool IsOld();                   // what players see of it is no longer true
void Redraw(const Node* node);  // on behalf of what changed there; none: of the whole screen
void KeepLive(Node* node);      // what changes below it shows at once

}  // namespace engine::behind
