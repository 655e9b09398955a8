#include "services/capitals.h"

#include "engine/data/text.h"

namespace ostravel {
namespace {

char32_t Capital(char32_t letter) {
  const bool plain = letter >= U'a' && letter <= U'z';
  const bool accented = letter >= U'à' && letter <= U'þ' && letter != U'÷';
  return plain || accented ? letter - 0x20 : letter;
}

}  // namespace

std::string Capitals(const std::string& text) {
  auto letters = engine::Characters(text);
  for (char32_t& letter : letters) letter = Capital(letter);
  return engine::Utf8(letters);
}

}  // namespace ostravel
