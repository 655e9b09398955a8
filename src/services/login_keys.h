// Which stored keys log the player in. Each server has its own, for with those of another one it
// could play there in his name.
#pragma once

#include <string>

namespace ostravel {

struct LoginKeys {
  // `files`: the address of the static files in a profile that the player chose, "" with a built-in
  // one. Those and the servers on this machine share the oldest names.
  static void ChooseServer(const std::string& files);
  static std::string Token();  // the secret's name
  // The key to the guest's kingdom, made at its first use: on the disk before a server hears of it,
  // since the kingdom would be lost without it. "" when it can't be stored.
  static std::string Guest();
  static void NewGuest();  // the next one begins anew
};

}  // namespace ostravel
