// The renderer behind the screen, for the files of this folder only.
#pragma once

#include <SDL.h>

#include "engine/draw/picture.h"

namespace engine {

struct Device {
  SDL_Renderer* renderer = nullptr;
  int generation = 0;  // of the renderer: textures of an earlier one are lost
  // Colours are kept multiplied by their strength: soft edges stay clean, and a glow (colour
  // without strength) needs no batch of its own. Only the software renderer can't do so.
  bool multiplied = true;
  bool unseen = false;  // nothing is drawn until someone looks again
  // Pixels for each pixel of the screen, in a row, of all that lies behind the last view.
  float sharpness = 1;
  int missing = 0;   // pictures that the last frame wanted and that were not decoded yet
  int received = 0;  // pictures, since the start
  double began = 0;  // when the frame began, by the window's clock; 0 where nobody sees the frame
  SDL_BlendMode over = SDL_BLENDMODE_BLEND;    // a new picture lies over the old one
  SDL_BlendMode within = SDL_BLENDMODE_BLEND;  // keeps the old picture where the new one is opaque
};
extern Device device;

// The texture on the renderer; none while its picture is still being decoded, or can't be read.
SDL_Texture* Uploaded(Texture& texture, bool grey);

// What a frame must know of the pixels on the renderer.
struct Edition {
  uint64_t number = 0;  // no other pixels ever had it
  bool opaque = false;  // nothing shines through
};
Edition EditionOf(SDL_Texture* texture);

// A texture of which nobody else keeps the pixels: Update writes them, and all pixels are lost with
// the renderer. The renderer itself can draw on a `target`.
Ref<Texture> OnRenderer(int width, int height, bool target = false);

// Brings decoded pictures to the renderer, in a small share of the frame; `all` waits for every
// picture that was asked for. True when none is left.
bool ReceivePictures(bool all);
bool PicturesArrive();

// What the last frame showed stays on the renderer while `hold` is true, though nobody draws it.
void HoldShown(bool hold);

}  // namespace engine
