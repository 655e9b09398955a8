// Paths of the project's files.
#pragma once

#include <string>

namespace harness {

std::string Source(const std::string& path);  // such as "assets/theme.xml"

}  // namespace harness
