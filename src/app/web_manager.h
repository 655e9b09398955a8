// Plain HTTP outside the game's protocol: version and table files, pictures.
#pragma once

#include "engine/draw/picture.h"
#include "state/forward.h"

namespace ostravel {

class WebManager : public Component {
 public:
  // Texts and bytes are empty, and pictures none, when nothing usable came.
  void Get(const std::string& url, std::function<void(const std::string& text)> done);
  void Bytes(const std::string& url, std::function<void(const std::string& bytes)> done);
  // The token goes along only to the game server.
  void LoadTexture(const std::string& url, std::function<void(const Ref<Texture>&)> done,
                   bool auth = false);
};

}  // namespace ostravel
