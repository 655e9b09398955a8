// Plain HTTP outside the game's protocol: version and table files, and pictures.
#pragma once

#include "engine/draw/picture.h"
#include "state/forward.h"

namespace ostravel {

// Each answers once, later. Cookies go back only to the host that set them.
class WebManager : public Component {
 public:
  // Empty when nothing usable came.
  void Bytes(const std::string& url, std::function<void(const std::string& bytes)> done);
  // Only PNG and JPEG of a moderate size. The token goes along only to the game server.
  void LoadTexture(const std::string& url, std::function<void(const Ref<Texture>&)> done,
                   bool auth = false);
};

}  // namespace ostravel
