// Parses amounts that the chain sends as text.
#pragma once

#include <cstdint>
#include <string>

namespace ostravel {

int64_t ParseWholeAmount(const std::string& text);  // -1 for anything but a whole number

}  // namespace ostravel
