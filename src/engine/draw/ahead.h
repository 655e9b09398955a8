// Pictures before they are needed. They are decoded on other threads, and no frame waits for them:
// what is drawn too early shows as soon as it is ready.
#pragma once

#include "engine/draw/figure.h"

namespace engine::ahead {

// For what will be drawn soon; a sprite brings its whole atlas.
void Fetch(const Ref<Sprite>& sprite);
void Fetch(const Ref<FigureData>& figure);
// Whether the last frame had all its pictures, and everything fetched is there.
bool Complete();
// Something new comes up now: the screen stays as it is until that is filled and has its pictures,
// though never longer than a moment.
void Gather();
bool Gathering();
// The view goes elsewhere for a while: what it shows now stays ready until it is let go.
void Hold();
void LetGo();

}  // namespace engine::ahead
