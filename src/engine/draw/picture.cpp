#include "engine/draw/picture.h"

#include <cstring>
#include <tuple>

#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/draw/ahead.h"
#include "engine/draw/decoder.h"
#include "engine/draw/device.h"
#include "engine/draw/film.h"
#include "engine/draw/read_picture.h"
#include "engine/draw/screen.h"

namespace engine {

namespace {

constexpr int kMaxSide = 8192;

Source SourceOf(std::function<std::string()> read) {
  return std::make_shared<const std::function<std::string()>>(std::move(read));
}

// Pictures on the renderer that can be loaded again.
std::vector<Texture*>& ReloadableTextures() {
  static auto* readable = new std::vector<Texture*>;
  return *readable;
}

}  // namespace

struct Texture::Store {
  Source source;                // for a picture file
  std::vector<uint8_t> pixels;  // for a texture made in code
  std::vector<uint8_t> solid;   // a bit for each pixel that takes taps
  struct Look {
    SDL_Texture* shown = nullptr;
    std::shared_ptr<Decoding> coming;
    SDL_Texture* filling = nullptr;  // being uploaded, as far as `rows`
    int rows = 0;
    int frame = 0;      // last frame in which it was visible
    double time = -1;   // time of that frame
    bool seen = false;  // whether it was visible since it was loaded
    bool held = false;
    bool behind = false;  // the picture is behind a window
  };
  Look looks[2];  // coloured and grey
  int generation = 0;
  bool fleeting = false;  // its pixels exist only on the renderer
  bool target = false;    // the renderer can draw on it

  std::string Bytes() const { return source ? (*source)() : ""; }
  bool Live() const { return generation == device.generation; }
  void DestroyRendererCopies() {
    for (Look& look : looks) {
      for (SDL_Texture* t : {look.shown, look.filling})
        if (t && Live() && device.renderer) SDL_DestroyTexture(t);
      look.shown = look.filling = nullptr;
      look.rows = 0;
    }
  }
  void Renew() {  // after the renderer was lost
    if (!Live()) DestroyRendererCopies();
    generation = device.generation;
  }
};

Texture::Texture() : store(std::make_unique<Store>()) {}
Texture::~Texture() {
  store->DestroyRendererCopies();
  std::erase(ReloadableTextures(), this);
}

Ref<Texture> Texture::LoadLazily(const std::string& head, std::function<std::string()> read) {
  PictureSize size = ReadPictureSize(head);
  if (!size.width) return Load(read());
  if (size.width > kMaxSide || size.height > kMaxSide) return nullptr;
  Ref<Texture> texture(new Texture);
  texture->width = size.width, texture->height = size.height;
  texture->store->source = SourceOf(std::move(read));
  return texture;
}

Ref<Texture> Texture::Load(std::string bytes) {
  // A PNG without its end marker is incomplete. In a JPEG, other data may follow the end marker.
  bool whole = bytes.size() > 64 && (bytes.starts_with("\xFF\xD8") ||
                                     bytes.find("IEND", bytes.size() - 64) != std::string::npos);
  PictureSize size = ReadPictureSize(bytes);
  if (!whole || !size.width) return nullptr;
  std::string head = bytes.substr(0, 24);
  if (!ReadPictureSize(head).width) head = bytes;
  return LoadLazily(head, [bytes = std::move(bytes)] { return bytes; });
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
  Surface surface = Decode(store->Bytes(), {width, height});
  if (!surface) return {};
  return {PixelsOf(surface), PixelsOf(surface) + size_t(width) * size_t(height) * 4};
}

// Encodes the picture as a file.
static std::string Encode(const Texture& texture,
                          const std::function<std::string(SDL_Surface*)>& encode) {
  std::vector<uint8_t> pixels = texture.Pixels();
  if (pixels.empty()) return "";
  Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(
      pixels.data(), texture.width, texture.height, 32, texture.width * 4, SDL_PIXELFORMAT_RGBA32));
  return encode(surface.get());
}

std::string Texture::Png() const { return Encode(*this, EncodePng); }

// Transparent pixels become white, since a dark drawing would be invisible on black.
std::string Texture::Jpeg(int quality) const {
  return Encode(*this, [&](SDL_Surface* surface) {
    auto* pixels = static_cast<uint8_t*>(surface->pixels);
    const size_t count = size_t(width) * size_t(height);
    Prepare(pixels, count, false, true);
    for (uint8_t* p = pixels; p != pixels + count * 4; p += 4)
      for (int i = 0; i < 3; i++) p[i] = uint8_t(p[i] + 255 - p[3]);
    return EncodeJpeg(surface, quality);
  });
}

// The number is stored with the texture; its last bit tells whether it is opaque.
PixelVersion VersionOf(SDL_Texture* texture) {
  const auto mark =
      reinterpret_cast<uintptr_t>(texture ? SDL_GetTextureUserData(texture) : nullptr);
  return {mark, bool(mark & 1)};
}

uint64_t NextPixelVersion() {
  static uintptr_t last = 0;
  return last += 2;
}

static void MarkPixelsChanged(SDL_Texture* texture, bool opaque = false) {
  SDL_SetTextureUserData(texture, reinterpret_cast<void*>(NextPixelVersion() | uintptr_t(opaque)));
}

void Texture::Update(int x, int y, int w, int h, const uint8_t* rgba) {
  if ((store->pixels.empty() && !store->fleeting) || x < 0 || y < 0 || w <= 0 || h <= 0 ||
      x + w > width || y + h > height)
    return log::Warning("a texture's update lies outside it");
  if (store->fleeting) RequestTexture(*this, false);
  for (int row = 0; row < h && !store->fleeting; row++)
    std::memcpy(&store->pixels[(size_t(y + row) * size_t(width) + size_t(x)) * 4],
                rgba + size_t(row) * size_t(w) * 4, size_t(w) * 4);
  store->solid.clear();
  if (!store->Live()) return;
  for (int grey = 0; grey < 2; grey++) {
    if (!store->looks[grey].shown) continue;
    std::vector<uint8_t> part(rgba, rgba + size_t(w) * size_t(h) * 4);
    Prepare(part.data(), size_t(w) * size_t(h), grey, device.multiplied);
    SDL_Rect area{x, y, w, h};
    SDL_UpdateTexture(store->looks[grey].shown, &area, part.data(), w * 4);
    MarkPixelsChanged(store->looks[grey].shown);
  }
}

bool Texture::IsTappableAt(int x, int y) {
  if (x < 0 || y < 0 || x >= width || y >= height) return false;
  size_t at = size_t(y) * size_t(width) + size_t(x);
  if (!store->pixels.empty()) return store->pixels[at * 4 + 3] >= kTappableAlpha;
  if (auto coming = store->looks[0].coming; coming && store->solid.empty()) {
    decoder::MoveToFrontAndAwait(coming);
    store->solid = coming->solid;
  }
  if (store->solid.empty()) {
    Surface surface = Decode(store->Bytes(), {width, height});
    if (!surface) return false;
    store->solid = TappablePixelBits(PixelsOf(surface), size_t(width) * size_t(height));
  }
  return store->solid[at >> 3] >> (at & 7) & 1;
}

namespace {

int frame = 1;

void Use(Texture::Store::Look& look) { look.frame = frame, look.time = clock::RealNow(); }

// Whether the texture wasn't visible for this number of seconds, and isn't about to be.
bool IsReleasable(const Texture& texture, const Texture::Store::Look& look, double unseen_seconds) {
  return look.shown && !texture.stays && !look.held && !look.behind && texture.store->Live() &&
         look.frame < frame - 1 && std::abs(clock::RealNow() - look.time) > unseen_seconds;
}

// Releases pictures that weren't visible for a while, oldest first. If much memory is used, as on a
// crowded map, that time is short, since phones have little.
void ReleaseUnseen() {
  constexpr size_t kSpare = 8 << 20, kMostAFrame = 8 << 20;
  static double last = 0;
  const double now = clock::RealNow();
  if (std::abs(now - last) < 1) return;
  last = now;
  Film::ReleaseAllIfNoneUsedLately();
  const double rest = Screen::PictureMemory() > 90 ? 0.5 : 3;  // in seconds
  std::vector<std::tuple<double, Texture*, SDL_Texture**>> unseen;
  for (Texture* texture : ReloadableTextures())
    for (auto& look : texture->store->looks)
      if (IsReleasable(*texture, look, rest)) unseen.emplace_back(-look.time, texture, &look.shown);
  std::sort(unseen.begin(), unseen.end());
  size_t kept = 0, released = 0;
  for (auto& [time, texture, shown] : unseen) {
    kept += size_t(texture->width) * size_t(texture->height) * 4;
    if (kept <= kSpare) continue;
    SDL_DestroyTexture(std::exchange(*shown, nullptr));
    texture->store->solid = {};  // the bits are loaded again with the picture
    released += size_t(texture->width) * size_t(texture->height) * 4;
    if (released < kMostAFrame) continue;
    last = 0;  // the rest follows in the next frame
    break;
  }
}

// Pictures that are being decoded, or wait for their upload.
std::vector<Ref<Texture>>& LoadingTextures() {
  static auto* arriving = new std::vector<Ref<Texture>>;
  return *arriving;
}

void RequestDecoding(Texture& texture, bool grey, bool urgent, int longest = 0) {
  auto& coming = texture.store->looks[grey].coming;
  if (coming) {
    if (urgent && !coming->done) decoder::MoveToFront(coming);
    return;
  }
  coming = std::make_shared<Decoding>();
  coming->source = texture.store->source;
  coming->size = {texture.width, texture.height};
  coming->grey = grey;
  coming->multiply = device.multiplied;
  coming->longest = longest;
  decoder::Start(coming, urgent);
  auto& arriving = LoadingTextures();
  const Ref<Texture> self(&texture);
  if (std::find(arriving.begin(), arriving.end(), self) == arriving.end()) arriving.push_back(self);
}

// Reuses the texture of a picture with the same size that is no longer visible, so that a scene
// change needs no more memory.
SDL_Texture* TakeTextureOfUnseenPicture(const Texture& for_texture) {
  constexpr int kLarge = 1 << 18;  // in pixels
  constexpr double kRest = 0.5;    // in seconds
  if (for_texture.store->target || for_texture.width * for_texture.height < kLarge) return nullptr;
  for (Texture* other : ReloadableTextures()) {
    if (other->width != for_texture.width || other->height != for_texture.height) continue;
    for (auto& look : other->store->looks) {
      if (!look.seen || !IsReleasable(*other, look, kRest)) continue;
      other->store->solid = {};
      return std::exchange(look.shown, nullptr);
    }
  }
  return nullptr;
}

SDL_Texture* Create(const Texture& texture) {
  SDL_Texture* made = TakeTextureOfUnseenPicture(texture);
  if (!made)
    made = SDL_CreateTexture(
        device.renderer, SDL_PIXELFORMAT_RGBA32,
        texture.store->target ? SDL_TEXTUREACCESS_TARGET : SDL_TEXTUREACCESS_STATIC, texture.width,
        texture.height);
  if (!made) {
    log::Warning(std::string("no room for a picture: ") + SDL_GetError());
    return nullptr;
  }
  SDL_SetTextureScaleMode(made, texture.smooth ? SDL_ScaleModeLinear : SDL_ScaleModeNearest);
  SDL_SetTextureBlendMode(made, device.over);
  MarkPixelsChanged(made);
  return made;
}

// Takes over the size and file of a picture that was scaled down, if it was.
void AdoptShrunkSizeAndFile(Texture& texture, Decoding& decoded) {
  if (decoded.smaller.empty()) return;
  texture.width = decoded.surface->w, texture.height = decoded.surface->h;
  texture.store->source = SourceOf([file = std::exchange(decoded.smaller, {})] { return file; });
}

// Uploads a large picture a few rows at a time. True if it is complete, or can't be.
bool Fill(Texture& texture, bool grey, const std::function<bool()>& more_time) {
  auto& store = *texture.store;
  auto& look = store.looks[grey];
  Decoding& from = *look.coming;
  if (!from.surface) {
    log::Warning("a picture can't be read");
    store.source = nullptr;
    look.coming = nullptr;
    return true;
  }
  AdoptShrunkSizeAndFile(texture, from);
  if (!look.filling) look.filling = Create(texture), look.rows = 0;
  if (!look.filling) {
    look.coming = nullptr;
    return true;
  }
  const int step = std::max(1, (1 << 20) / (texture.width * 4));
  do {
    SDL_Rect rows{0, look.rows, texture.width, std::min(step, texture.height - look.rows)};
    SDL_UpdateTexture(look.filling, &rows,
                      PixelsOf(from.surface) + size_t(look.rows) * size_t(texture.width) * 4,
                      texture.width * 4);
    look.rows += rows.h;
  } while (look.rows < texture.height && more_time());
  if (look.rows < texture.height) return false;
  store.solid = std::move(from.solid);
  look.shown = std::exchange(look.filling, nullptr);
  MarkPixelsChanged(look.shown, from.opaque);
  look.seen = false;
  Use(look);
  auto& readable = ReloadableTextures();
  if (std::find(readable.begin(), readable.end(), &texture) == readable.end())
    readable.push_back(&texture);
  look.coming = nullptr;
  return true;
}

}  // namespace

void Texture::Prefetch() {
  if (!device.renderer || device.unseen || !store->source) return;
  store->Renew();
  if (!store->looks[0].shown) RequestDecoding(*this, false, false);
}

void UploadDecodedAndReleaseUnseen(bool wait_for_all) {
  const double ticks = double(SDL_GetPerformanceFrequency());
  const double start = double(SDL_GetPerformanceCounter()) / ticks;
  // A frame that has taken long already leaves uploads to the next one, which does them in any
  // case: on a slow machine, every frame takes long.
  constexpr double kLateFrame = 0.01, kFrameTime = 0.016;  // seconds
  static bool late = false;
  const double worked = device.began ? start - device.began : 0;
  const bool waited = std::exchange(late, !wait_for_all && !late && worked > kLateFrame);
  // A new window gets its pictures sooner.
  const double most = ahead::IsHoldingLastFrame() ? 0.012 : 0.004;
  const double share = waited ? most : std::min(most, kFrameTime - worked);
  const std::function<bool()> more_time = [&] {
    return wait_for_all || double(SDL_GetPerformanceCounter()) / ticks - start < share;
  };
  frame++;
  ReleaseUnseen();
  decoder::ReleaseFinishedDecodings();
  if (late && !LoadingTextures().empty()) {
    loop::Redraw();
    return;
  }
  std::vector<Ref<Texture>> waiting;
  bool ready = false;  // whether more can be done at once
  for (const Ref<Texture>& texture : std::exchange(LoadingTextures(), {})) {
    bool there = true;
    texture->store->Renew();
    for (bool grey : {false, true}) {
      auto& coming = texture->store->looks[grey].coming;
      if (!coming) continue;
      if (wait_for_all) decoder::MoveToFrontAndAwait(coming);
      bool done = coming->done;
      if (done && more_time() && Fill(*texture.get(), grey, more_time)) {
        device.received++;
        continue;
      }
      ready |= done;
      there = false;
    }
    if (!there) waiting.push_back(texture);
  }
  LoadingTextures() = std::move(waiting);
  if (ready) loop::Redraw();
}

bool ArePicturesLoading() { return !LoadingTextures().empty(); }

SDL_Texture* RequestTexture(Texture& texture, bool grey) {
  Texture::Store& store = *texture.store;
  store.Renew();
  SDL_Texture*& made = store.looks[grey && !store.fleeting].shown;
  store.looks[grey].seen = true;
  Use(store.looks[grey]);
  if (made || !device.renderer) return made;
  if (store.source) {
    device.missing++;
    RequestDecoding(texture, grey, true);
    Use(store.looks[0]);
    return store.looks[0].shown;  // coloured until the grey one is ready
  }
  if (store.fleeting) return made = Create(texture);
  if (store.pixels.empty() || !(made = Create(texture))) return nullptr;
  std::vector<uint8_t> copy = store.pixels;
  MarkPixelsChanged(made, IsOpaque(copy.data(), copy.size() / 4));
  Prepare(copy.data(), copy.size() / 4, grey, device.multiplied);
  SDL_UpdateTexture(made, nullptr, copy.data(), texture.width * 4);
  return made;
}

double Screen::PictureMemory() {
  double bytes = 0;
  for (const Texture* texture : ReloadableTextures())
    for (const auto& look : texture->store->looks)
      if (look.shown) bytes += double(texture->width) * texture->height * 4;
  return bytes / (1 << 20);
}

void ahead::Prefetch(const Ref<Sprite>& sprite) {
  if (sprite && sprite->texture) sprite->texture->Prefetch();
}

void ahead::PinVisiblePictures() {
  for (Texture* texture : ReloadableTextures())
    for (auto& look : texture->store->looks) look.held |= look.frame >= frame - 1;
}

void ahead::UnpinPictures() {
  for (Texture* texture : ReloadableTextures())
    for (auto& look : texture->store->looks) look.held = false;
}

void KeepVisiblePictures(bool hold) {
  for (Texture* texture : ReloadableTextures())
    for (auto& look : texture->store->looks) look.behind = hold && look.frame >= frame - 1;
}

Ref<Texture> MakeRendererTexture(int width, int height, bool target) {
  const uint8_t pixel[4] = {};
  Ref<Texture> texture = Texture::FromPixels(1, 1, pixel);
  texture->width = width, texture->height = height;
  texture->store->pixels = {};
  texture->store->fleeting = true;
  texture->store->target = target;
  return texture;
}

// --- pictures from outside

namespace {

struct Trial {
  Ref<Texture> texture;
  std::function<void(const Ref<Texture>&)> done;
};

std::vector<Trial>& PendingReadPictureCalls() {
  static auto* trials = new std::vector<Trial>;
  return *trials;
}

void FinishReadPictureCalls() {
  auto& trials = PendingReadPictureCalls();
  for (size_t i = 0; i < trials.size();) {
    Texture::Store& store = *trials[i].texture->store;
    if (auto& coming = store.looks[0].coming; coming && !coming->done) {
      loop::KeepAwake(0.1);
      i++;
      continue;
    }
    Trial over = std::move(trials[i]);
    trials.erase(trials.begin() + long(i));
    const auto& came = store.looks[0].coming;
    const bool good = store.source && (!came || came->surface);
    if (good && came) AdoptShrunkSizeAndFile(*over.texture.get(), *came);
    Guarded("picture", [&] { over.done(good ? over.texture : nullptr); });
  }
}

}  // namespace

void ReadPicture(std::string bytes, int largest, int shrink_to,
                 std::function<void(const Ref<Texture>&)> done) {
  PictureSize size = ReadPictureSize(bytes);
  // Refuses files that are larger than their uncompressed pixels.
  const bool fair = size.width <= largest && size.height <= largest &&
                    bytes.size() <= size_t(size.width) * size_t(size.height) * 4 + (64 << 10);
  Ref<Texture> texture = fair ? Texture::Load(std::move(bytes)) : nullptr;
  if (!texture) return done(nullptr);
  RequestDecoding(*texture.get(), false, false, shrink_to);
  PendingReadPictureCalls().push_back({texture, std::move(done)});
  loop::On(Phase::kArrivals, "pictures from elsewhere", FinishReadPictureCalls, 20);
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
