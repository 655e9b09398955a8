// Textures and the sprites cut from them.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/geometry.h"
#include "engine/core/ref.h"

namespace engine {

// Pixels that the screen can show. It is decoded and uploaded when it is first drawn.
struct Texture : Record {
  struct NotMapped {};
  int width = 0, height = 0;
  bool smooth = true;
  bool stays = false;  // on the renderer, though unseen: the picture comes back without a gap
                       // comes back

  // From the bytes of a PNG or JPEG; none when they can't be read. The size is known at once.
  static Ref<Texture> Load(std::string bytes);
  // A PNG that is read whenever it must be decoded, and not kept: `head` are its first bytes.
  static Ref<Texture> Later(const std::string& head, std::function<std::string()> read);
  // 4 bytes a pixel (red, green, blue, alpha), from the top row down.
  static Ref<Texture> FromPixels(int width, int height, const uint8_t* rgba);
  // Replaces a part of a texture made from pixels, in one upload.
  void Update(int x, int y, int width, int height, const uint8_t* rgba);
  // The pixels of any texture, as FromPixels takes them; empty when the picture can't be read.
  std::vector<uint8_t> Pixels() const;
  // As the bytes of a file; "" when that fails.
  std::string Png() const;
  std::string Jpeg(int quality = 75) const;
  // Decodes the picture on another thread: for what a loading screen knows will be drawn soon.
  void Prefetch();
  // For taps that ignore what is transparent: 0 for such a pixel. Else its alpha, or 255 for a
  // loaded picture.
  uint8_t AlphaAt(int x, int y);

  ~Texture() override;
  struct Store;  // the renderer's side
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
  Edges slice;  // margins that don't stretch, in units; all 0: the whole stretches

  bool sliced() const { return slice != Edges{}; }
  static Ref<Sprite> Whole(Ref<Texture> texture, std::string name = "");
  static Ref<Sprite> Part(Ref<Texture> texture, int x, int y, int w, int h);
};

}  // namespace engine
