// The stored credentials, separate for each server: with those of another server, it could log in
// there as the player.
#pragma once

#include <string>

namespace ostravel {

struct LoginKeys {
  // Selects the stored credentials. `filesUrl` is the address of the static files in a profile that
  // the player chose, or "" with a built-in profile. Built-in profiles and servers on this machine
  // share the names that the oldest versions used.
  static void ChooseServer(const std::string& filesUrl);
  static std::string TokenSecretName();
  // The key to the guest's kingdom, created on first use. It is saved before a server gets it,
  // since the kingdom would be lost without it. "" if it can't be saved.
  static std::string GuestKey();
  static void ReplaceGuestKey();  // the next login gets a new key
};

}  // namespace ostravel
