// Texts in capital letters, in the game's languages.
#pragma once

#include <string>

namespace ostravel {

std::string Capitals(const std::string& text);

}  // namespace ostravel
