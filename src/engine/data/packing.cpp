/*
 * Encodes and decodes base64 and gzip, and computes CRC-32 checksums, on whole strings in memory.
 * The functions keep no state between calls. FromBase64 and Gunzip return nullopt for input they
 * can't decode, while Gzip throws if zlib can't start.
 */
#include <zlib.h>

#include "engine/data/text.h"

namespace engine {
namespace {

constexpr std::string_view kSigns =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

Bytef* ZlibPointer(std::string_view bytes) {
  return reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
}

}  // namespace

std::string ToBase64(std::string_view bytes) {
  std::string out;
  out.reserve((bytes.size() + 2) / 3 * 4);
  for (size_t i = 0; i < bytes.size(); i += 3) {
    uint32_t three = 0;
    for (size_t k = 0; k < 3; k++)
      three = three << 8 | (i + k < bytes.size() ? uint8_t(bytes[i + k]) : 0u);
    // One leftover byte gives two signs and "==", two give three signs and "=".
    for (size_t k = 0; k < 4; k++)
      out += i + k > bytes.size() ? '=' : kSigns[three >> (18 - 6 * k) & 63];
  }
  return out;
}

std::optional<std::string> FromBase64(std::string_view text) {
  std::string out;
  out.reserve(text.size() / 4 * 3);
  uint32_t bits = 0;
  int signs = 0, fill = 0;
  for (char c : text) {
    if (c == '\n' || c == '\r' || c == ' ') continue;
    size_t value = c == '=' ? 0 : kSigns.find(c);
    if (value == std::string_view::npos || (fill > 0 && c != '=')) return std::nullopt;
    fill += c == '=';
    bits = bits << 6 | uint32_t(value);
    if (++signs % 4 != 0) continue;
    if (fill > 2) return std::nullopt;
    // `bits` isn't cleared between groups: older bits end up above the low byte, and the cast to
    // char drops them.
    for (int k = 0; k < 3 - fill; k++) out += char(bits >> (16 - 8 * k));
  }
  if (signs % 4 != 0) return std::nullopt;
  return out;
}

std::string Gzip(std::string_view bytes) {
  z_stream stream{};
  // 15 is the largest window, and adding 16 selects the gzip header and trailer.
  if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, 15 + 16, 8, Z_DEFAULT_STRATEGY))
    throw std::bad_alloc();
  // The bound covers compression in a single pass, so one deflate call with Z_FINISH follows
  // instead of a loop.
  std::string out(deflateBound(&stream, bytes.size()), '\0');
  stream.next_in = ZlibPointer(bytes);
  stream.avail_in = uInt(bytes.size());
  stream.next_out = ZlibPointer(out);
  stream.avail_out = uInt(out.size());
  deflate(&stream, Z_FINISH);
  out.resize(stream.total_out);
  deflateEnd(&stream);
  return out;
}

// Output that would need more than `limit` bytes gives nullopt, and so does a truncated stream,
// because inflate then stops without Z_STREAM_END.
std::optional<std::string> Gunzip(std::string_view bytes, size_t limit) {
  z_stream stream{};
  if (inflateInit2(&stream, 15 + 16)) return std::nullopt;
  stream.next_in = ZlibPointer(bytes);
  stream.avail_in = uInt(bytes.size());
  std::string out(std::min(limit, std::max<size_t>(bytes.size() * 8, 1024)), '\0');
  int result = Z_OK;
  while (result == Z_OK) {
    if (stream.total_out == out.size()) {
      if (out.size() >= limit) break;
      out.resize(std::min(limit, out.size() * 2));
    }
    // The resize may have moved the buffer, so the position is computed anew from total_out.
    stream.next_out = ZlibPointer(out) + stream.total_out;
    stream.avail_out = uInt(out.size() - stream.total_out);
    result = inflate(&stream, Z_NO_FLUSH);
  }
  out.resize(stream.total_out);
  inflateEnd(&stream);
  if (result != Z_STREAM_END) return std::nullopt;
  return out;
}

// `before` is the checksum of the preceding bytes, or 0 at the start, so data can be summed in
// pieces.
uint32_t Crc32(std::string_view bytes, uint32_t before) {
  return uint32_t(crc32_z(before, ZlibPointer(bytes), bytes.size()));
}

}  // namespace engine
