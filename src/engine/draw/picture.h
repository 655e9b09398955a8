// Textures and sprites.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/core/ref.h"

namespace engine {

// A picture for the screen. It is decoded and uploaded when it is drawn first.
struct Texture : Record {
  struct NotMapped {};
  int width = 0, height = 0;
  bool smooth = true;
  // keeps it on the renderer while it isn't visible, so that it can reappear at once
  bool stays = false;

  // From a PNG or JPEG file; null if it can't be read. The size is known at once.
  static Ref<Texture> Load(std::string bytes);
  // A PNG that is read again whenever it must be decoded. `head` are its first bytes.
  static Ref<Texture> LoadLazily(const std::string& head, std::function<std::string()> read);
  // 4 bytes for each pixel (red, green, blue, alpha), from the top row down.
  static Ref<Texture> FromPixels(int width, int height, const uint8_t* rgba);
  // Replaces a part of a texture that was made from pixels.
  void Update(int x, int y, int width, int height, const uint8_t* rgba);
  // The pixels in the format of FromPixels; empty if the picture can't be read.
  std::vector<uint8_t> Pixels() const;
  // As a file; "" if that fails.
  std::string Png() const;
  std::string Jpeg(int quality = 75) const;
  // Decodes the picture on another thread, for loading screens.
  void Prefetch();
  // Whether the pixel takes taps, which transparent ones don't.
  bool IsTappableAt(int x, int y);

  ~Texture() override;
  struct Store;  // defined in picture.cpp
  std::unique_ptr<Store> store;

 private:
  friend class Painter;
  Texture();
};

struct Sprite : Record {
  struct NotMapped {};
  std::string name;
  Ref<Texture> texture;
  int x = 0, y = 0, w = 0, h = 0;  // pixels, from the upper left corner of the texture
  Vec2 size;                       // in units of the screen or map
  Vec2 pivot{0.5f, 0.5f};          // as a share of the size, from the lower left corner
  Edges slice;  // margins that aren't stretched, in units; if all are 0, everything is

  bool sliced() const { return slice != Edges{}; }
  static Ref<Sprite> Whole(Ref<Texture> texture, std::string name = "");
  static Ref<Sprite> Part(Ref<Texture> texture, int x, int y, int w, int h);
};

}  // namespace engine
