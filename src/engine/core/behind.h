// What lies behind a window that covers the screen. It lives on, but asks for no new picture.
#pragma once

#include "engine/core/node.h"

namespace engine::behind {

void Set(const List<Ptr<Node>>& subtrees);  // in place of those before
bool Has(const Node* node);
void Redraw(const Node* node);  // on behalf of what changed there; none: of the whole screen

}  // namespace engine::behind
