// The stored credentials, separate for each server: with those of another server, it could log in
// there as the player.
#pragma once

#include <string>

namespace ostravel {

struct LoginKeys {
  // `files`: the address of the static files in a profile that the player chose, "" with a built-in
  // one. Built-in profiles and servers on this machine share the oldest names.
  static void ChooseServer(const std::string& files);
  static std::string Token();  // name of the stored secret
  // The key to the guest's kingdom, created on first use. It is saved before a server gets it,
  // since the kingdom would be lost without it. "" if it can't be saved.
  static std::string GuestKey();
  static void NewGuest();  // the next login gets a new key
};

}  // namespace ostravel
