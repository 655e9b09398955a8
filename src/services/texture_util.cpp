#include "services/texture_util.h"

#include <cmath>

#include "engine/data/text.h"

namespace ostravel {
namespace {

struct Pixels {
  int width = 0, height = 0;
  std::vector<uint8_t> bytes;  // red, green, blue, alpha

  int At(int x, int y, int channel) const {
    x = std::clamp(x, 0, width - 1), y = std::clamp(y, 0, height - 1);
    return bytes[(size_t(y) * size_t(width) + size_t(x)) * 4 + size_t(channel)];
  }
  uint8_t Interpolate(float x, float y, int channel) const {
    int left = int(std::floor(x)), top = int(std::floor(y));
    float across = x - float(left), down = y - float(top);
    auto row = [&](int at) {
      return float(At(left, at, channel)) * (1 - across) +
             float(At(left + 1, at, channel)) * across;
    };
    return uint8_t(std::lround(row(top) * (1 - down) + row(top + 1) * down));
  }
};

// Halves the size. Scaling a photo down in one step would make it noisy.
Pixels HalveSize(const Pixels& from) {
  Pixels half{from.width / 2, from.height / 2, {}};
  half.bytes.reserve(from.bytes.size() / 4);
  for (int y = 0; y < half.height; y++)
    for (int x = 0; x < half.width; x++)
      for (int c = 0; c < 4; c++)
        half.bytes.push_back(
            uint8_t((from.At(x * 2, y * 2, c) + from.At(x * 2 + 1, y * 2, c) +
                     from.At(x * 2, y * 2 + 1, c) + from.At(x * 2 + 1, y * 2 + 1, c) + 2) /
                    4));
  return half;
}

std::optional<std::string> DecodeBase64OrDataUrl(const std::string& text) {
  size_t start = text.starts_with("data:image/") ? text.find(',') + 1 : 0;
  return FromBase64(std::string_view(text).substr(start));
}

// The rotation that the JPEG's Exif block asks for: 1 to 8, where 1 is upright.
int OrientationOf(std::string_view jpeg) {
  constexpr uint32_t kOrientation = 0x0112;
  const size_t exif = jpeg.substr(0, 64 << 10).find(std::string_view("Exif\0\0", 6));
  if (!jpeg.starts_with("\xFF\xD8") || exif == std::string_view::npos) return 1;
  const std::string_view notes = jpeg.substr(exif + 6);
  const bool little = notes.starts_with("II");
  auto number = [&](size_t at, size_t size) {
    uint32_t value = 0;
    for (size_t i = 0; i < size; i++)
      value = value << 8 |
              uint8_t(at + size <= notes.size() ? notes[at + (little ? size - 1 - i : i)] : 0);
    return value;
  };
  const size_t list = number(4, 4);
  for (size_t i = 0, count = number(list, 2); i < count; i++)
    if (const size_t note = list + 2 + i * 12; number(note, 2) == kOrientation) {
      const int orientation = int(number(note + 8, 2));
      return orientation >= 1 && orientation <= 8 ? orientation : 1;
    }
  return 1;
}

// Finds the stored pixel for a pixel of the upright square.
std::pair<int, int> StoredPixel(int orientation, int x, int y, int last) {
  if (orientation >= 5) std::swap(x, y);
  if (orientation == 2 || orientation == 3 || orientation == 7 || orientation == 8) x = last - x;
  if (orientation == 3 || orientation == 4 || orientation == 6 || orientation == 7) y = last - y;
  return {x, y};
}

}  // namespace

void TextureUtil::Fill(const Ref<Texture>& texture, Color color) {
  uint8_t pixel[4];
  const float channels[] = {color.r, color.g, color.b, color.a};
  for (int c = 0; c < 4; c++) pixel[c] = uint8_t(std::lround(channels[c] * 255));
  std::vector<uint8_t> all(size_t(texture->width) * size_t(texture->height) * 4);
  for (size_t i = 0; i < all.size(); i++) all[i] = pixel[i % 4];
  texture->Update(0, 0, texture->width, texture->height, all.data());
}

Ref<Texture> TextureUtil::ScaleTexture(const Ref<Texture>& source, int width, int height) {
  if (!source || width <= 0 || height <= 0) return nullptr;
  Pixels from{source->width, source->height, source->Pixels()};
  if (from.bytes.empty()) return nullptr;
  while (std::min(from.width, from.height) >= 2 * std::max(width, height)) from = HalveSize(from);
  int side = std::min(from.width, from.height);
  float left = float(from.width - side) / 2, top = float(from.height - side) / 2;
  std::vector<uint8_t> scaled;
  scaled.reserve(size_t(width) * size_t(height) * 4);
  for (int y = 0; y < height; y++)
    for (int x = 0; x < width; x++)
      for (int c = 0; c < 4; c++)
        scaled.push_back(
            from.Interpolate(left + (float(x) + 0.5f) * float(side) / float(width) - 0.5f,
                             top + (float(y) + 0.5f) * float(side) / float(height) - 0.5f, c));
  return Texture::FromPixels(width, height, scaled.data());
}

Ref<Texture> TextureUtil::Base64ToTexture(const std::string& text) {
  auto bytes = DecodeBase64OrDataUrl(text);
  return bytes ? Texture::Load(*bytes) : nullptr;
}

Ref<Texture> TextureUtil::SquareFromGallery(const std::string& base64, int side) {
  auto square = ScaleTexture(Base64ToTexture(base64), side, side);
  const int orientation = square ? OrientationOf(*DecodeBase64OrDataUrl(base64)) : 1;
  if (orientation == 1) return square;
  const Pixels stored{side, side, square->Pixels()};
  std::vector<uint8_t> upright;
  upright.reserve(stored.bytes.size());
  for (int y = 0; y < side; y++)
    for (int x = 0; x < side; x++)
      for (int c = 0; c < 4; c++) {
        const auto [left, top] = StoredPixel(orientation, x, y, side - 1);
        upright.push_back(uint8_t(stored.At(left, top, c)));
      }
  return Texture::FromPixels(side, side, upright.data());
}

std::string TextureUtil::TextureToBase64JPG(const Ref<Texture>& texture) {
  return ToBase64(texture->Jpeg());
}
std::string TextureUtil::TextureToBase64PNG(const Ref<Texture>& texture) {
  return ToBase64(texture->Png());
}

}  // namespace ostravel
