// Reads pictures from outside, which may be malicious.
#pragma once

#include "engine/draw/picture.h"

namespace engine {

// Decodes a PNG or JPEG on another thread, and passes it on in a later frame. Null if the data
// isn't a valid picture, or if it is wider or higher than `largest` pixels. Scales it down if a
// side is longer than `shrink_to`; 0 for no limit.
void ReadPicture(std::string bytes, int largest, int shrink_to,
                 std::function<void(const Ref<Texture>&)> done);

}  // namespace engine
