// Pictures that anybody may have made: nothing of them is trusted.
#pragma once

#include "engine/draw/picture.h"

namespace engine {

// Decodes a PNG or JPEG on another thread and hands the picture on in a later frame; none when the
// bytes are anything else, can't be read, or say that the picture is wider or higher than `most`
// pixels. A picture with a side of more than `longest` pixels comes scaled down to that; 0: any
// size stays.
void ReadPicture(std::string bytes, int most, int longest,
                 std::function<void(const Ref<Texture>&)> done);

}  // namespace engine
