// Decodes pictures and figures before the player sees them.
//
// Call Prefetch with the paths of what will soon come into view, such as the figures around the
// visible part of the map. Other threads decode them, and no frame waits. A loading screen stays
// until IsDecoded() is true, one frame after the scene was built.
#pragma once

#include <functional>
#include <string>

namespace ostravel::scene_pictures {

void Prefetch(const std::string& path);  // a path for ResourceManager::Get
bool IsDecoded();
// A condition for `Until` behind a cover: everything is decoded, or the timeout has passed.
std::function<bool()> DecodedOrTimeout(double patience = 4);  // seconds

}  // namespace ostravel::scene_pictures
