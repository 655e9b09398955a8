#include "chain/amount.h"

#include <charconv>

namespace ostravel {

std::optional<int64_t> ParseWholeAmount(const std::string& text) {
  int64_t value = 0;
  const char* const end = text.data() + text.size();
  const auto read = std::from_chars(text.data(), end, value);
  if (read.ec != std::errc() || read.ptr != end) return {};
  return value;
}

}  // namespace ostravel
