// Everything that is visible, from back to front. Drawing and the search for what is under a finger
// use the same order.
#pragma once

#include "engine/draw/canvas.h"

namespace engine::scene {

void Paint(Painter& painter);
void ResumeDrawingBehindCover();  // the renderer has lost the picture behind a cover

// Everything that takes touches at a point, topmost first. Pixels are counted from the lower left
// corner.
List<Ptr<Node>> TouchableNodesUnder(Vec2 pixel);

// Whether the object's place is visible, or nearly: no page around it is hidden, and no list has to
// be scrolled by more than its own size.
bool IsNear(const Node* node);

}  // namespace engine::scene
