// Bundles of a size that the player has agreed to.
#pragma once

#include "engine/assets/bundle.h"

namespace engine {

// As BundleCache::Fetch, but takes no more than `size` bytes; 0: the size isn't known.
Ref<BundleCache::Load> FetchBundle(const std::string& url, uint32_t version, uint32_t crc,
                                   int64_t size);

}  // namespace engine
