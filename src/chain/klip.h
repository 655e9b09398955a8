// Confirmations in the Klip application, outside the game.
#pragma once

#include <string>

namespace ostravel {

struct Klip {
  static constexpr const char *kLink = "klip_link_key", *kInvite = "invite_use_key",
                              *kItem = "item_use_key";
  // Opens the wallet's application for one of these three purposes. The key is stored until the
  // server has replied, so that the confirmation also counts if the game was closed meanwhile. If
  // the player cancels, nothing changes.
  static void Confirm(const std::string& purpose, const std::string& key);
  static void Finish();  // sends stored keys when the player returns
};

}  // namespace ostravel
