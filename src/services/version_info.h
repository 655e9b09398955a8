// The edition and the versions of this client.
#pragma once

#include "services/words.h"

namespace ostravel {

struct Config {
  static bool IsArab();
  static bool IsTurkey();
  static bool IsKorea();
  static const std::string& Identifier();
};

struct VersionInfo : Record {
  int client, table = 1, bundle = 1;
  explicit VersionInfo(int client) : client(client) {}
  std::string GetString() const;
};

}  // namespace ostravel
