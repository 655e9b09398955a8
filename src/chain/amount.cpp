#include "chain/amount.h"

#include <charconv>

namespace ostravel {

int64_t ParseWholeAmount(const std::string& text) {
  int64_t value = -1;
  const char* const end = text.data() + text.size();
  const auto read = std::from_chars(text.data(), end, value);
  return read.ec == std::errc() && read.ptr == end ? value : -1;
}

}  // namespace ostravel
