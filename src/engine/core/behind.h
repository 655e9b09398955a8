// What lies behind a window that covers the screen. What lies there lives on, but where it shines
// through the window it is drawn anew only once a second, and only if something has changed.
#pragma once

#include "engine/core/node.h"

namespace engine::behind {

void Set(const List<Ptr<Node>>& subtrees, bool seen);  // replaces the subtrees set before
bool Has(const Node* node);
bool NeedsRedraw();  // something there has changed, and a second has passed since it was drawn
void Redraw(const Node* node);  // the node's look has changed; none: that of the whole screen
void RedrawAtOnce(Node* node);  // changes of this node and its children show at once

// Who reads a window for a while doesn't look at what moves there for beauty: endless movements end
// their round and rest, until a finger or the mouse comes again.
bool IsPaused(const Node* node);
void OnInput();

}  // namespace engine::behind
