// Where the project's files lie.
#pragma once

#include <string>

namespace harness {

std::string Source(const std::string& path);  // such as "assets/theme.xml"

}  // namespace harness
