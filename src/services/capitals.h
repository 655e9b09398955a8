// Texts in capital letters, as the language shown writes them.
#pragma once

#include <string>

namespace ostravel {

std::string ToUpperCase(const std::string& text);

}  // namespace ostravel
