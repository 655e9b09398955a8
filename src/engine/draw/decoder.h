// Decodes picture files on separate threads. Only for the files of this folder.
#pragma once

#include <SDL.h>

#include <atomic>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace engine {

// Reads the bytes of a file, each time again, on any thread.
using Source = std::shared_ptr<const std::function<std::string()>>;

struct FreeSurface {
  void operator()(SDL_Surface* s) const { SDL_FreeSurface(s); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

// Four bytes for each pixel, without padding.
inline uint8_t* PixelsOf(const Surface& surface) { return static_cast<uint8_t*>(surface->pixels); }

struct PictureSize {
  int width = 0, height = 0;
};
// From the header of a PNG or JPEG file; 0 by 0 for anything else.
PictureSize ReadPictureSize(const std::string& bytes);

// Null if the data isn't a complete PNG or JPEG, or has another size.
Surface Decode(const std::string& bytes, PictureSize expected);

// As a file; "" if that fails.
std::string EncodePng(SDL_Surface* surface);
std::string EncodeJpeg(SDL_Surface* surface, int quality);

// Converts pixels to the renderer's format.
void Prepare(uint8_t* pixels, size_t count, bool grey, bool multiply);
bool IsOpaque(const uint8_t* pixels, size_t count);
constexpr uint8_t kTappableAlpha = 26;  // minimum alpha of a pixel that takes taps
// A bit for each pixel that takes taps.
std::vector<uint8_t> TappablePixelBits(const uint8_t* pixels, size_t count);

struct Decoding {
  Source source;
  PictureSize size;
  bool grey = false, multiply = false;
  int longest = 0;  // larger pictures are scaled down to this side; 0 for no limit
  // Set when the picture is decoded:
  std::atomic<bool> done = false;
  Surface surface;  // null if the picture can't be read
  std::vector<uint8_t> solid;
  bool opaque = false;  // it has no transparent pixels
  std::string smaller;  // the scaled picture as a file
};

namespace decoder {
// Pictures for the current frame are decoded first.
void Start(const std::shared_ptr<Decoding>& decoding, bool urgent);
void MoveToFront(const std::shared_ptr<Decoding>& decoding);
void MoveToFrontAndAwait(const std::shared_ptr<Decoding>& decoding);
void ReleaseFinishedDecodings();  // releases finished work; called regularly on the main thread
}  // namespace decoder

}  // namespace engine
