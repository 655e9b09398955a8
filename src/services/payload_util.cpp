#include "services/payload_util.h"

#include "engine/data/mapper.h"
#include "engine/data/text.h"

namespace ostravel {
namespace {

bool IsXorKeySet(const std::string& key) { return !key.empty() && key != "0"; }

}  // namespace

std::string CryptoXORInfo::GetXorKeyString(bool useGlobal) const {
  if (!useGlobal && IsXorKeySet(userXorString)) return userXorString;
  return IsXorKeySet(globalXorString) ? globalXorString : "";
}

std::string PayloadUtil::encrypt(const std::string& text, const std::string& key, bool compress) {
  if (!IsXorKeySet(key)) return ToBase64(text);
  std::string bytes = XORConvert(text, key);
  return ToBase64(compress ? Gzip(bytes) : bytes);
}

std::string PayloadUtil::decrypt(const std::string& payload, const std::string& key) {
  if (payload.empty()) return "";
  auto bytes = FromBase64(payload);
  if (!bytes) throw BadValue("not Base64");
  return IsXorKeySet(key) ? XORConvert(*bytes, key) : *bytes;
}

std::string PayloadUtil::XORConvert(std::string bytes, const std::string& key) {
  // Keys are 16-bit characters, of which the low byte is used.
  std::string pad;
  for (char32_t c : Characters(key)) {
    if (c > 0xffff) {
      c -= 0x10000;
      pad += char(0xd800 + (c >> 10));
      c = 0xdc00 + (c & 0x3ff);
    }
    pad += char(c);
  }
  for (size_t i = 0; i < bytes.size(); i++) bytes[i] = char(bytes[i] ^ pad[i % pad.size()]);
  return bytes;
}

std::string PayloadUtil::Bytes(const Json& list) {
  std::string bytes;
  for (int i = 0; i < list.Count(); i++) bytes += char(list[i].Int());
  return bytes;
}

std::string PayloadUtil::Compress(const std::string& bytes) { return Gzip(bytes); }

std::string PayloadUtil::Decompress(const std::string& bytes) {
  auto text = Gunzip(bytes, kLargest);
  if (!text) throw BadValue("not gzip, or too large");
  return *text;
}

}  // namespace ostravel
