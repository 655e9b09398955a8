#include "services/capitals.h"

#include <glib.h>

#include "engine/assets/bundle.h"
#include "engine/data/text.h"

namespace ostravel {

std::string ToUpperCase(const std::string& text) {
  const bool turkish = engine::texts::Language() == "tr";
  std::vector<char32_t> capitals;
  for (const char32_t letter : engine::Characters(text))
    if (letter == U'ß')
      capitals.insert(capitals.end(), 2, U'S');
    else
      capitals.push_back(letter == U'i' && turkish ? U'İ' : g_unichar_toupper(letter));
  return engine::Utf8(capitals);
}

}  // namespace ostravel
