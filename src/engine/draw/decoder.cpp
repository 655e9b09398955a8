#include "engine/draw/decoder.h"

#include <SDL_image.h>

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "engine/core/loop.h"

namespace engine {
namespace {

uint32_t ReadBigEndian(const std::string& bytes, size_t at, size_t count) {
  uint32_t value = 0;
  for (size_t i = 0; i < count; i++) value = value << 8 | uint8_t(bytes[at + i]);
  return value;
}

PictureSize SizeIfValid(uint32_t width, uint32_t height) {
  constexpr uint32_t kMost = 1 << 20;
  if (!width || !height || width > kMost || height > kMost) return {};
  return {int(width), int(height)};
}

bool IsPng(const std::string& bytes) {
  return bytes.size() >= 24 && bytes.starts_with("\x89PNG\r\n\x1a\n");
}

// Reads the size from the frame header of a JPEG, which follows other segments with their lengths.
PictureSize JpegSize(const std::string& bytes) {
  for (size_t at = 2; at + 9 < bytes.size();) {
    if (uint8_t(bytes[at]) != 0xFF) return {};
    int kind = uint8_t(bytes[at + 1]);
    if (kind == 0xFF) {
      at++;  // padding
      continue;
    }
    bool frame = kind >= 0xC0 && kind <= 0xCF && kind != 0xC4 && kind != 0xC8 && kind != 0xCC;
    if (frame) return SizeIfValid(ReadBigEndian(bytes, at + 7, 2), ReadBigEndian(bytes, at + 5, 2));
    at += 2 + ReadBigEndian(bytes, at + 2, 2);
  }
  return {};
}

// Collects SDL's output in a string.
std::string Encode(SDL_Surface* surface, const std::function<int(SDL_RWops*)>& save) {
  if (!surface) return "";
  std::string bytes(size_t(surface->pitch) * size_t(surface->h) + (1 << 16), '\0');
  SDL_RWops* file = SDL_RWFromMem(bytes.data(), int(bytes.size()));
  const bool fine = file && save(file) == 0;
  const int64_t size = file ? SDL_RWtell(file) : 0;
  if (file) SDL_RWclose(file);
  bytes.resize(fine && size > 0 ? size_t(size) : 0);
  return bytes;
}

// Each new pixel is the mean of the old pixels that it covers. Transparent pixels don't count for
// the colour.
Surface Shrink(const Surface& from, int longest) {
  const int64_t w = from->w, h = from->h, side = std::max(w, h);
  const int64_t width = std::max<int64_t>(1, w * longest / side),
                height = std::max<int64_t>(1, h * longest / side);
  Surface to(
      SDL_CreateRGBSurfaceWithFormat(0, int(width), int(height), 32, SDL_PIXELFORMAT_RGBA32));
  if (!to) return nullptr;
  const uint8_t* pixels = PixelsOf(from);
  uint8_t* out = PixelsOf(to);
  for (int64_t y = 0; y < height; y++)
    for (int64_t x = 0; x < width; x++, out += 4) {
      uint64_t sum[4] = {}, count = 0;
      for (int64_t row = y * h / height; row < (y + 1) * h / height; row++)
        for (int64_t column = x * w / width; column < (x + 1) * w / width; column++, count++) {
          const uint8_t* p = pixels + (row * w + column) * 4;
          for (int i = 0; i < 3; i++) sum[i] += uint64_t(p[i]) * p[3];
          sum[3] += p[3];
        }
      for (int i = 0; i < 3; i++) out[i] = uint8_t(sum[3] ? sum[i] / sum[3] : 0);
      out[3] = uint8_t(sum[3] / count);
    }
  return to;
}

class DecodingThreads {
 public:
  DecodingThreads() {
    IMG_Init(IMG_INIT_PNG | IMG_INIT_JPG);  // once, before two threads call it
    unsigned cores = std::thread::hardware_concurrency();
    for (unsigned i = 0; i < std::clamp(cores, 2u, 4u) - 1; i++)
      threads_.emplace_back([this] { RunWorker(); });
  }
  ~DecodingThreads() {
    {
      std::lock_guard lock(mutex_);
      ending_ = true;
      waiting_.clear();
    }
    more_.notify_all();
    for (std::thread& thread : threads_) thread.join();
  }

  void Start(const std::shared_ptr<Decoding>& decoding, bool urgent) {
    {
      std::lock_guard lock(mutex_);
      if (urgent)
        waiting_.push_front(decoding);
      else
        waiting_.push_back(decoding);
    }
    more_.notify_one();
  }

  void ReleaseFinishedDecodings() {
    std::vector<std::shared_ptr<Decoding>> over;
    std::lock_guard lock(mutex_);
    over.swap(over_);
  }

  void MoveToFront(const std::shared_ptr<Decoding>& decoding) {
    std::lock_guard lock(mutex_);
    auto it = std::find(waiting_.begin(), waiting_.end(), decoding);
    if (it != waiting_.end()) std::rotate(waiting_.begin(), it, it + 1);
  }

  void MoveToFrontAndAwait(const std::shared_ptr<Decoding>& decoding) {
    MoveToFront(decoding);
    std::unique_lock lock(mutex_);
    done_.wait(lock, [&] { return decoding->done.load(); });
  }

 private:
  void RunWorker() {
    std::unique_lock lock(mutex_);
    while (true) {
      more_.wait(lock, [this] { return ending_ || !waiting_.empty(); });
      if (ending_) return;
      std::shared_ptr<Decoding> now = std::move(waiting_.front());
      waiting_.pop_front();
      lock.unlock();
      DecodeShrinkAndPrepare(*now);
      lock.lock();
      now->done = true;
      // The source belongs to the main thread, and is released there.
      over_.push_back(std::move(now));
      done_.notify_all();
      loop::Post([] { loop::Redraw(); });
    }
  }

  static void DecodeShrinkAndPrepare(Decoding& d) {
    d.surface = Decode((*d.source)(), d.size);
    if (d.surface && d.longest && std::max(d.size.width, d.size.height) > d.longest) {
      d.surface = Shrink(d.surface, d.longest);
      d.smaller = EncodePng(d.surface.get());
      if (d.smaller.empty()) d.surface = nullptr;
    }
    if (!d.surface) return;
    size_t count = size_t(d.surface->w) * size_t(d.surface->h);
    d.solid = TappablePixelBits(PixelsOf(d.surface), count);
    d.opaque = IsOpaque(PixelsOf(d.surface), count);
    Prepare(PixelsOf(d.surface), count, d.grey, d.multiply);
  }

  std::mutex mutex_;
  std::condition_variable more_, done_;
  std::deque<std::shared_ptr<Decoding>> waiting_;
  std::vector<std::shared_ptr<Decoding>> over_;
  std::vector<std::thread> threads_;
  bool ending_ = false;
};

DecodingThreads& Pool() {
  static DecodingThreads threads;
  return threads;
}

}  // namespace

PictureSize ReadPictureSize(const std::string& bytes) {
  if (IsPng(bytes)) return SizeIfValid(ReadBigEndian(bytes, 16, 4), ReadBigEndian(bytes, 20, 4));
  return bytes.starts_with("\xFF\xD8\xFF") ? JpegSize(bytes) : PictureSize();
}

Surface Decode(const std::string& bytes, PictureSize expected) {
  PictureSize found = ReadPictureSize(bytes);
  if (!found.width || found.width != expected.width || found.height != expected.height)
    return nullptr;
  SDL_RWops* file = SDL_RWFromConstMem(bytes.data(), int(bytes.size()));
  Surface raw(IsPng(bytes) ? IMG_LoadPNG_RW(file) : IMG_LoadJPG_RW(file));
  SDL_RWclose(file);
  if (!raw || raw->w != expected.width || raw->h != expected.height) return nullptr;
  if (raw->format->format == SDL_PIXELFORMAT_RGBA32 && raw->pitch == raw->w * 4) return raw;
  return Surface(SDL_ConvertSurfaceFormat(raw.get(), SDL_PIXELFORMAT_RGBA32, 0));
}

std::string EncodePng(SDL_Surface* surface) {
  return Encode(surface, [=](SDL_RWops* file) { return IMG_SavePNG_RW(surface, file, 0); });
}
std::string EncodeJpeg(SDL_Surface* surface, int quality) {
  return Encode(surface,
                [=](SDL_RWops* file) { return IMG_SaveJPG_RW(surface, file, 0, quality); });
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

bool IsOpaque(const uint8_t* pixels, size_t count) {
  size_t i = 0;
  while (i < count && pixels[i * 4 + 3] == 255) i++;
  return i == count;
}

std::vector<uint8_t> TappablePixelBits(const uint8_t* pixels, size_t count) {
  std::vector<uint8_t> bits((count + 7) / 8);
  for (size_t i = 0; i < count; i++)
    bits[i >> 3] |= uint8_t((pixels[i * 4 + 3] >= kTappableAlpha) << (i & 7));
  return bits;
}

void decoder::Start(const std::shared_ptr<Decoding>& decoding, bool urgent) {
  Pool().Start(decoding, urgent);
}
void decoder::MoveToFront(const std::shared_ptr<Decoding>& decoding) {
  Pool().MoveToFront(decoding);
}
void decoder::ReleaseFinishedDecodings() { Pool().ReleaseFinishedDecodings(); }
void decoder::MoveToFrontAndAwait(const std::shared_ptr<Decoding>& decoding) {
  Pool().MoveToFrontAndAwait(decoding);
}

}  // namespace engine
