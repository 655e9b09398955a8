#include "services/version_info.h"

namespace ostravel {
namespace {

std::string identifier = IDENTIFIER;  // chosen when building

}  // namespace

// The editions differ in the application's identifier only.
bool Config::IsArab() { return identifier == "game.ostravel.ar"; }
bool Config::IsTurkey() { return identifier == "game.ostravel.tr"; }
bool Config::IsKorea() { return identifier == "game.ostravel.kr"; }
const std::string& Config::Identifier() { return identifier; }

std::string VersionInfo::GetString() const {
  return "1." + std::to_string(client) + "." + std::to_string(table) + "." + std::to_string(bundle);
}

}  // namespace ostravel
