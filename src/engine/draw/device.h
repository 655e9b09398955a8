// The renderer behind the screen, for the files of this folder only.
#pragma once

#include <SDL.h>

#include "engine/draw/picture.h"

namespace engine {

struct Device {
  SDL_Renderer* renderer = nullptr;
  int generation = 0;  // textures of an earlier one are lost
  // Colours are kept multiplied by their strength: soft edges stay clean, and a glow (colour
  // without strength) needs no batch of its own. Only the software renderer can't.
  bool multiplied = true;
  bool unseen = false;  // nothing is drawn until someone looks again
  int missing = 0;      // pictures that the last frame wanted and that were not there yet
  int received = 0;     // since the start
  double began = 0;     // the frame, on the window's clock; 0 where nobody sees it
  SDL_BlendMode over = SDL_BLENDMODE_BLEND;    // what is drawn lies over what was there
  SDL_BlendMode within = SDL_BLENDMODE_BLEND;  // keeps what was there where the new is opaque
};
extern Device device;

// The texture on the renderer; none while it is still being decoded, or when it can't be read.
SDL_Texture* Uploaded(Texture& texture, bool grey);

// A texture of which nobody else keeps the pixels: Update writes them, and all are lost with the
// renderer. On a target the renderer itself can draw.
Ref<Texture> OnRenderer(int width, int height, bool target = false);

// Brings decoded pictures to the renderer, in a small share of the frame; `all` waits for every one
// that was asked for. True when none is left.
bool ReceivePictures(bool all);
bool PicturesArrive();

// What the last frame showed stays on the renderer until it is let go, though nobody draws it.
void HoldShown(bool hold);

}  // namespace engine
