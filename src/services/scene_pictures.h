// Pictures and figures of a scene, decoded before players see it.
//
// Call Prefetch with the paths of what will come into view soon, such as the figures around the
// part of the map on screen: they are decoded on other threads and show once they are ready, so
// that no frame waits for them. A loading screen leaves when IsDecoded() says, a frame after the
// scene was built, that nothing is missing.
#pragma once

#include <functional>
#include <string>

namespace ostravel::scene_pictures {

void Prefetch(const std::string& path);  // a path as ResourceManager::Get takes it
bool IsDecoded();
// For who waits behind a cover: complete, or a picture takes too long.
std::function<bool()> DecodedOrTimeout(double patience = 4);  // seconds

}  // namespace ostravel::scene_pictures
