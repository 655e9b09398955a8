// Scrambles and packs protected requests and replies, and the messages of map and puzzle.
#pragma once

#include "services/words.h"

namespace ostravel {

// The two keys of this login. "" and "0" mean none.
struct CryptoXORInfo : Record {
  std::string globalXorString, userXorString;
  void Reset() { globalXorString = userXorString = ""; }
  void SetGlobalXorSeed(std::string key) { globalXorString = std::move(key); }
  void SetUserXorSeed(std::string key) { userXorString = std::move(key); }
  // Without a user key, returns the global one.
  std::string GetXorKeyString(bool useGlobal) const;
};

class PayloadUtil {
 public:
  // The largest reply or push in bytes, packed and unpacked. Larger ones are refused, so that they
  // can't fill the memory.
  static constexpr size_t kLargest = 8u << 20;
  static std::string encrypt(const std::string& text, const std::string& key,
                             bool compress = false);
  static std::string encrypt(const Json& payload, const std::string& key, bool compress = false) {
    return encrypt(payload.Serialize(), key, compress);
  }
  // Throws if the text isn't Base64.
  static std::string decrypt(const std::string& payload, const std::string& key);
  static std::string XORConvert(std::string bytes, const std::string& key);
  static std::string Bytes(const Json& list);  // packed content comes as a JSON list of bytes
  static std::string Compress(const std::string& bytes);
  // throws if the data isn't gzip, or is too large
  static std::string Decompress(const std::string& bytes);
};

}  // namespace ostravel
