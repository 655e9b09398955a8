// Thousands separators and decimal points of the player's language, used by Format.
#pragma once

#include <string>
#include <string_view>

namespace engine {

// Sets a function that returns how the language writes "1,234.5".
void SetNumberExample(const std::string* (*example)());

// Removes the separators of thousands, and writes a point for decimals: "1.234,5" is 1234.5 in
// German.
std::string NormalizeSeparators(std::string_view written);

// Whether its separators are for thousands: true for "1,500", false for "1,5".
bool HasThousandsSeparators(std::string_view written);

}  // namespace engine
