#pragma once

#include <string>

namespace ostravel {

// Somebody has put another picture at this address: every place that shows the old one changes.
void ReloadPicture(const std::string& url);

}  // namespace ostravel
