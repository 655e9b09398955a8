// The addresses of the game's servers.
#pragma once

#include "services/words.h"

namespace ostravel {

struct ConnectURL : Record {
  std::string s3, api;
  List<std::string> kingdoms, chats, fields, minigames;
  std::string versionFile = "version.json", tablePrefix = "table_";
  // The page on which players show that they are people; "" for "identity.html" on s3.
  std::string identityPage;
  std::string cards;  // the address that draws pictures of dragons and their eggs
  std::string pages;  // stands in for outside sites that no setting names
};

namespace Consts {
struct Connect {
  static Ref<ConnectURL> URL;
  // Paths of pictures on the static file server.
  static constexpr const char* FACE_IMG_URL = "images/face/";
  static constexpr const char* AVATAR_IMG_URL = "img/avatar/";
  static constexpr const char* FLAG_IMG_URL = "images/flag/";
};
}  // namespace Consts

}  // namespace ostravel
