// Pictures that anybody may have made: nothing of them is trusted.
#pragma once

#include "engine/draw/picture.h"

namespace engine {

// Decodes a PNG or JPEG on another thread and hands it on in a later frame; none when it is
// anything else, can't be read, or says that it is wider or higher than `most` pixels.
void ReadPicture(std::string bytes, int most, std::function<void(const Ref<Texture>&)> done);

}  // namespace engine
