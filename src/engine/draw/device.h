// The renderer. Only for the files of this folder.
#pragma once

#include <SDL.h>

#include "engine/draw/picture.h"

namespace engine {

struct Device {
  SDL_Renderer* renderer = nullptr;
  int generation = 0;  // of the renderer; textures of an earlier generation are lost
  // Colours are premultiplied with alpha: edges are clean, and additive glows need no batch of
  // their own. SDL's software renderer can't do that.
  bool multiplied = true;
  bool by_processor = false;  // whether pixels cost time: no graphics card draws the window
  bool unseen = false;        // nothing is drawn until the window is visible again
  // Resolution of everything behind the last view, relative to the screen.
  float sharpness = 1;
  bool soft = false;     // the last frame had a lower resolution
  double area = 0;       // drawn since the start, in whole screens
  uint64_t version = 0;  // of the pixels being painted if they share their texture; else 0
  int missing = 0;       // pictures that were missing in the last frame
  int received = 0;      // pictures loaded since the start
  double began = 0;      // start of the frame; 0 without a window
  SDL_BlendMode over = SDL_BLENDMODE_BLEND;    // draws over the old picture
  SDL_BlendMode within = SDL_BLENDMODE_BLEND;  // keeps the old picture where the new one is opaque
};
extern Device device;

// The texture on the renderer; null while the picture is being decoded, or if it can't be read.
SDL_Texture* RequestTexture(Texture& texture, bool grey);

// Identifies the pixels on the renderer.
struct PixelVersion {
  uint64_t number = 0;  // unique for these pixels
  bool opaque = false;  // none of them is transparent
};
PixelVersion VersionOf(SDL_Texture* texture);
uint64_t NextPixelVersion();

// A texture whose pixels exist only on the renderer, and are lost with it. They are written by
// Update, or drawn if it is a `target`. Drawing doesn't change its version, so only areas that were
// never shown may be drawn.
Ref<Texture> MakeRendererTexture(int width, int height, bool target = false);

// Uploads decoded pictures, using a small part of the frame's time, or all requested ones with
// `wait_for_all`. Frees pictures that weren't visible for a while.
void UploadDecodedAndReleaseUnseen(bool wait_for_all);
bool ArePicturesLoading();

// While `hold` is true, keeps the pictures of the last frame on the renderer.
void KeepVisiblePictures(bool hold);

}  // namespace engine
