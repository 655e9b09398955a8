// Downloads a bundle, but never more bytes than the player has accepted.
#pragma once

#include "engine/assets/bundle.h"

namespace engine {

// Like BundleCache::Fetch, but limited to `size` bytes; 0 if the size isn't known.
Ref<BundleCache::Load> FetchBundle(const std::string& url, uint32_t version_to_keep, uint32_t crc,
                                   int64_t size);

}  // namespace engine
