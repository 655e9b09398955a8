// What players confirm in the Klip application, outside the game.
#pragma once

#include <string>

namespace ostravel {

struct Klip {
  static constexpr const char *kLink = "klip_link_key", *kInvite = "invite_use_key",
                              *kItem = "item_use_key";
  // Opens the wallet's application, where the player confirms one of these three purposes. The key
  // is kept until the server has answered, so that the matter is also finished when the game was
  // closed meanwhile. When the player cancels in the application, nothing has happened.
  static void Confirm(const std::string& purpose, const std::string& key);
  static void Finish();  // finishes what is still open when the player comes back
};

}  // namespace ostravel
