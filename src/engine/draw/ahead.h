// Loads pictures before they are needed. They are decoded on other threads, and no frame waits: a
// picture that is drawn too early appears as soon as it is ready.
#pragma once

#include "engine/draw/figure.h"

namespace engine::ahead {

// Decodes what will be drawn soon. A sprite loads its whole atlas.
void Prefetch(const Ref<Sprite>& sprite);
void Prefetch(const Ref<FigureData>& figure);
// Whether the last frame had all its pictures, and everything fetched is loaded.
bool IsDecoded();
// Something new is about to appear: keeps the last frame until the new pictures are decoded, for a
// short time at most.
void HoldLastFrameUntilDecoded();
bool IsHoldingLastFrame();
// Keeps the pictures that are visible now in memory, until UnpinPictures, while something else is
// shown.
void PinVisiblePictures();
void UnpinPictures();

}  // namespace engine::ahead
