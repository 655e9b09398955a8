// Loads pictures before they are needed. Other threads decode the pictures, and no frame waits:
// what is drawn too early shows as soon as its picture is ready.
#pragma once

#include "engine/draw/figure.h"

namespace engine::ahead {

// Decodes what will be drawn soon; a sprite brings its whole atlas.
void Fetch(const Ref<Sprite>& sprite);
void Fetch(const Ref<FigureData>& figure);
// Whether the last frame had all its pictures, and everything fetched is there.
bool Complete();
// Something new comes up now: the screen keeps its old picture until the new thing is filled and
// has its pictures, though never longer than a moment.
void HoldFrame();
bool IsHoldingFrame();
// The view goes elsewhere for a while: the pictures that it shows now stay ready until Unpin.
void Pin();
void Unpin();

}  // namespace engine::ahead
