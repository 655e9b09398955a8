// Parses amounts that the chain sends as text.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace ostravel {

std::optional<int64_t> ParseWholeAmount(const std::string& text);

}  // namespace ostravel
