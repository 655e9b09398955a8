#include "engine/draw/picture.h"

#include <SDL_image.h>

#include <cstring>
#include <functional>
#include <future>

#include "engine/core/log.h"
#include "engine/draw/device.h"

namespace engine {

namespace {

struct FreeSurface {
  void operator()(SDL_Surface* s) const { SDL_FreeSurface(s); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

constexpr int kMaxSide = 8192;
constexpr uint8_t kSolid = 26;  // a finger feels what is at least this strong

Surface Decode(const std::string& bytes) {
  static const int ready = IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG);  // before two threads ask
  if (!ready) return nullptr;
  Surface raw(IMG_Load_RW(SDL_RWFromConstMem(bytes.data(), int(bytes.size())), 1));
  if (!raw || raw->w > kMaxSide || raw->h > kMaxSide) return nullptr;
  if (raw->format->format == SDL_PIXELFORMAT_RGBA32 && raw->pitch == raw->w * 4) return raw;
  return Surface(SDL_ConvertSurfaceFormat(raw.get(), SDL_PIXELFORMAT_RGBA32, 0));
}

// Rows of four bytes a pixel lie without gaps.
uint8_t* PixelsOf(const Surface& surface) { return static_cast<uint8_t*>(surface->pixels); }

uint32_t BigEndian(const std::string& bytes, size_t at) {
  uint32_t value = 0;
  for (size_t i = 0; i < 4; i++) value = value << 8 | uint8_t(bytes[at + i]);
  return value;
}

void Prepare(uint8_t* pixels, size_t count, bool grey, bool multiply) {
  for (uint8_t* p = pixels; p != pixels + count * 4; p += 4) {
    if (grey) p[0] = p[1] = p[2] = uint8_t((p[0] * 77 + p[1] * 150 + p[2] * 29) >> 8);
    if (!multiply || p[3] == 255) continue;
    for (int i = 0; i < 3; i++) {
      unsigned v = unsigned(p[i]) * p[3] + 128;
      p[i] = uint8_t((v + (v >> 8)) >> 8);
    }
  }
}

}  // namespace

struct Texture::Store {
  std::string bytes;                  // as they came, until a look at them fails
  std::function<std::string()> read;  // or where they lie
  std::vector<uint8_t> pixels;        // of a texture made in code
  std::future<Surface> coming;        // decoded on another thread
  std::vector<uint8_t> solid;         // a bit for each pixel that a finger feels
  SDL_Texture* looks[2] = {};         // in colour, and grey
  int generation = 0;

  void FindSolid(const uint8_t* rgba, size_t count) {
    solid.assign((count + 7) / 8, 0);
    for (size_t i = 0; i < count; i++)
      solid[i >> 3] |= uint8_t((rgba[i * 4 + 3] >= kSolid) << (i & 7));
  }
  bool Encoded() const { return read || !bytes.empty(); }
  std::string Bytes() const { return read ? read() : bytes; }
  bool Live() const { return generation == device.generation; }
  void Drop() {
    for (SDL_Texture*& t : looks) {
      if (t && Live() && device.renderer) SDL_DestroyTexture(t);
      t = nullptr;
    }
  }
};

Texture::Texture() : store(std::make_unique<Store>()) {}
Texture::~Texture() { store->Drop(); }

namespace {

bool IsPng(const std::string& bytes) {
  return bytes.size() >= 24 && bytes.starts_with("\x89PNG\r\n\x1a\n");
}

// From the header of a PNG; false when it can't be shown.
bool ReadSize(const std::string& bytes, Texture& texture) {
  uint32_t w = BigEndian(bytes, 16), h = BigEndian(bytes, 20);
  texture.width = int(w), texture.height = int(h);
  return w && h && w <= kMaxSide && h <= kMaxSide;
}

}  // namespace

Ref<Texture> Texture::Later(const std::string& head, std::function<std::string()> read) {
  Ref<Texture> texture(new Texture);
  if (!IsPng(head)) return Load(read());
  if (!ReadSize(head, *texture.get())) return nullptr;
  texture->store->read = std::move(read);
  return texture;
}

Ref<Texture> Texture::Load(std::string bytes) {
  Ref<Texture> texture(new Texture);
  if (bytes.size() > 57 && IsPng(bytes)) {
    // The end is there when the file is whole.
    if (!ReadSize(bytes, *texture.get()) ||
        bytes.find("IEND", bytes.size() - 64 > bytes.size() ? 0 : bytes.size() - 64) ==
            std::string::npos)
      return nullptr;
    texture->store->bytes = std::move(bytes);
    return texture;
  }
  Surface surface = Decode(bytes);
  if (!surface) return nullptr;
  texture->width = surface->w, texture->height = surface->h;
  const uint8_t* pixels = PixelsOf(surface);
  texture->store->pixels.assign(pixels, pixels + surface->w * surface->h * 4);
  return texture;
}

Ref<Texture> Texture::FromPixels(int width, int height, const uint8_t* rgba) {
  if (width <= 0 || height <= 0 || width > kMaxSide || height > kMaxSide) return nullptr;
  Ref<Texture> texture(new Texture);
  texture->width = width, texture->height = height;
  texture->store->pixels.assign(rgba, rgba + size_t(width) * size_t(height) * 4);
  return texture;
}

std::vector<uint8_t> Texture::Pixels() const {
  if (!store->pixels.empty()) return store->pixels;
  Surface surface = Decode(store->Bytes());
  if (!surface || surface->w != width || surface->h != height) return {};
  return {PixelsOf(surface), PixelsOf(surface) + size_t(width) * size_t(height) * 4};
}

namespace {

// What SDL writes goes into a text.
std::string Encoded(const Texture& texture,
                    const std::function<int(SDL_Surface*, SDL_RWops*)>& save) {
  std::vector<uint8_t> pixels = texture.Pixels();
  if (pixels.empty()) return "";
  Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(
      pixels.data(), texture.width, texture.height, 32, texture.width * 4, SDL_PIXELFORMAT_RGBA32));
  std::string bytes(pixels.size() + (1 << 16), '\0');
  SDL_RWops* file = SDL_RWFromMem(bytes.data(), int(bytes.size()));
  bool fine = surface && file && save(surface.get(), file) == 0;
  int64_t size = file ? SDL_RWtell(file) : 0;
  if (file) SDL_RWclose(file);
  bytes.resize(fine && size > 0 ? size_t(size) : 0);
  return bytes;
}

}  // namespace

std::string Texture::Png() const {
  return Encoded(*this, [](SDL_Surface* s, SDL_RWops* file) { return IMG_SavePNG_RW(s, file, 0); });
}

std::string Texture::Jpeg(int quality) const {
  return Encoded(*this, [quality](SDL_Surface* s, SDL_RWops* file) {
    return IMG_SaveJPG_RW(s, file, 0, quality);
  });
}

void Texture::Update(int x, int y, int w, int h, const uint8_t* rgba) {
  if (store->pixels.empty() || x < 0 || y < 0 || w <= 0 || h <= 0 || x + w > width ||
      y + h > height)
    return log::Warning("a texture's update lies outside it");
  for (int row = 0; row < h; row++)
    std::memcpy(&store->pixels[(size_t(y + row) * size_t(width) + size_t(x)) * 4],
                rgba + size_t(row) * size_t(w) * 4, size_t(w) * 4);
  store->solid.clear();
  if (!store->Live()) return;
  for (int grey = 0; grey < 2; grey++) {
    if (!store->looks[grey]) continue;
    std::vector<uint8_t> part(rgba, rgba + size_t(w) * size_t(h) * 4);
    Prepare(part.data(), size_t(w) * size_t(h), grey, device.multiplied);
    SDL_Rect area{x, y, w, h};
    SDL_UpdateTexture(store->looks[grey], &area, part.data(), w * 4);
  }
}

uint8_t Texture::AlphaAt(int x, int y) {
  if (x < 0 || y < 0 || x >= width || y >= height) return 0;
  size_t at = size_t(y) * size_t(width) + size_t(x);
  if (!store->pixels.empty()) return store->pixels[at * 4 + 3];
  if (store->solid.empty()) {
    Surface surface = Decode(store->Bytes());
    if (!surface || surface->w != width || surface->h != height) return 0;
    store->FindSolid(PixelsOf(surface), size_t(width) * size_t(height));
  }
  return store->solid[at >> 3] >> (at & 7) & 1 ? 255 : 0;
}

void Texture::Prefetch() {
  if (!store->Encoded() || store->looks[0] || store->coming.valid()) return;
  store->coming = std::async(std::launch::async, Decode, store->Bytes());
}

SDL_Texture* Uploaded(Texture& texture, bool grey) {
  Texture::Store& store = *texture.store;
  if (!store.Live()) store.Drop();
  store.generation = device.generation;
  SDL_Texture*& made = store.looks[grey];
  if (made || !device.renderer || (!store.Encoded() && store.pixels.empty())) return made;

  Surface surface;
  std::vector<uint8_t> copy = store.pixels;
  size_t count = size_t(texture.width) * size_t(texture.height);
  if (copy.empty()) {
    surface = store.coming.valid() ? store.coming.get() : Decode(store.Bytes());
    if (!surface || surface->w != texture.width || surface->h != texture.height) {
      log::Warning("a picture can't be read");
      store.bytes.clear();
      store.read = nullptr;
      return nullptr;
    }
    if (store.solid.empty()) store.FindSolid(PixelsOf(surface), count);
  }
  uint8_t* pixels = surface ? PixelsOf(surface) : copy.data();
  Prepare(pixels, count, grey, device.multiplied);
  made = SDL_CreateTexture(device.renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC,
                           texture.width, texture.height);
  if (!made) {
    log::Warning(std::string("no room for a picture: ") + SDL_GetError());
    return nullptr;
  }
  SDL_UpdateTexture(made, nullptr, pixels, texture.width * 4);
  SDL_SetTextureScaleMode(made, texture.smooth ? SDL_ScaleModeLinear : SDL_ScaleModeNearest);
  SDL_SetTextureBlendMode(made, device.over);
  return made;
}

Ref<Sprite> Sprite::Whole(Ref<Texture> texture, std::string name) {
  if (!texture) return nullptr;
  Ref<Sprite> sprite = Part(texture, 0, 0, texture->width, texture->height);
  sprite->name = std::move(name);
  return sprite;
}

Ref<Sprite> Sprite::Part(Ref<Texture> texture, int x, int y, int w, int h) {
  Ref<Sprite> sprite(new Sprite);
  sprite->x = x, sprite->y = y, sprite->w = w, sprite->h = h;
  sprite->size = {float(w), float(h)};
  sprite->texture = std::move(texture);
  return sprite;
}

}  // namespace engine
