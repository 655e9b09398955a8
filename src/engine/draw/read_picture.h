// Pictures that anybody may have made: nothing of them is trusted.
#pragma once

#include "engine/draw/picture.h"

namespace engine {

// Decodes a PNG or JPEG on another thread and hands it on in a later frame; none when it is
// anything else, can't be read, or says that it is wider or higher than `most` pixels. Where a side
// has more than `longest` pixels it comes scaled down to that; 0: as it is.
void ReadPicture(std::string bytes, int most, int longest,
                 std::function<void(const Ref<Texture>&)> done);

}  // namespace engine
