#pragma once

#include <string>

namespace ostravel {

// Loads the picture of this address again, for every place that shows it.
void ReloadPictureIfCached(const std::string& url);

}  // namespace ostravel
