// Nodes behind a window that covers the screen. They are still updated, but where they are visible
// through the window, they are redrawn at most once a second, and only after a change.
#pragma once

#include "engine/core/node.h"

namespace engine::behind {

void Set(const List<Ptr<Node>>& subtrees, bool seen);  // replaces the previous subtrees
bool Has(const Node* node);
bool NeedsRedraw();                   // something has changed, and the last redraw was a second ago
void Redraw(const Node* node);        // the node's look has changed; null means the whole screen
void ExemptFromThrottle(Node* node);  // changes of this node and its children are drawn at once

// True after six seconds without input while a window covers the scene: endless animations on top
// finish their cycle and pause.
bool IsInIdleFrontWindow(const Node* animated);
void RecordInputTime();

}  // namespace engine::behind
