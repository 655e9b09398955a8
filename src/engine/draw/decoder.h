// Turns the bytes of picture files into pixels, on threads of its own. For the files of this
// folder.
#pragma once

#include <SDL.h>

#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace engine {

// Where the bytes of a file come from: read anew each time, from any thread.
using Source = std::shared_ptr<const std::function<std::string()>>;

struct FreeSurface {
  void operator()(SDL_Surface* s) const { SDL_FreeSurface(s); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

// Rows of four bytes a pixel lie without gaps.
inline uint8_t* PixelsOf(const Surface& surface) { return static_cast<uint8_t*>(surface->pixels); }

struct PictureSize {
  int width = 0, height = 0;
};
// From the head of a PNG or JPEG file; 0 by 0 for everything else.
PictureSize SizeOf(const std::string& bytes);

// None when the bytes are no whole PNG or JPEG, or the picture isn't of this size.
Surface Decode(const std::string& bytes, PictureSize size);

// As the bytes of a file; "" when that fails.
std::string PngOf(SDL_Surface* surface);
std::string JpegOf(SDL_Surface* surface, int quality);

// Brings pixels into the form that the renderer wants.
void Prepare(uint8_t* pixels, size_t count, bool grey, bool multiply);
bool IsOpaque(const uint8_t* pixels, size_t count);
// A bit for each pixel that a finger feels.
std::vector<uint8_t> SolidBits(const uint8_t* pixels, size_t count);

struct Decoding {
  Source source;
  PictureSize size;
  bool grey = false, multiply = false;
  int longest = 0;  // pixels: a longer side comes scaled down; 0: any size stays
  // Filled when the picture is decoded:
  std::atomic<bool> done = false;
  Surface surface;  // none: the picture can't be read
  std::vector<uint8_t> solid;
  bool opaque = false;  // nothing shines through
  std::string smaller;  // the file of what was scaled down
};

namespace decoder {
// What a frame wants to show comes before what will be wanted soon.
void Start(const std::shared_ptr<Decoding>& decoding, bool urgent);
void Hurry(const std::shared_ptr<Decoding>& decoding);
void Await(const std::shared_ptr<Decoding>& decoding);
void Tidy();  // now and then, on the game's thread: lets go of what is done
}  // namespace decoder

}  // namespace engine
