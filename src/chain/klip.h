// What players confirm in the Klip application, outside the game.
#pragma once

#include <string>

namespace ostravel {

struct Klip {
  static constexpr const char *kLink = "klip_link_key", *kInvite = "invite_use_key",
                              *kItem = "item_use_key";
  // Opens the application for one of these. The key is kept until the server has answered, so that
  // it also comes about when the game was closed meanwhile. Who cancels there has done nothing.
  static void Confirm(const std::string& purpose, const std::string& key);
  static void Finish();  // what is still open, when the player is back
};

}  // namespace ostravel
