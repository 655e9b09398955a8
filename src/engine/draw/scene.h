// What is on the screen, from back to front. Painting and the search for what is under a finger
// follow the same order.
#pragma once

#include "engine/draw/canvas.h"

namespace engine::scene {

void Paint(Painter& painter);
void Forget();  // the renderer lost its picture of what lies behind a cover

// All that takes touches under a point, topmost first. Pixels count from the lower left corner.
List<Ptr<Node>> Under(Vec2 pixel);

// Whether what stands in the object's place can be seen, or nearly: no page around it is hidden,
// and no list has yet to move by more than its own window.
bool IsNear(const Node* node);

}  // namespace engine::scene
