// What a language puts between thousands and before decimals. Format follows it in all numbers.
#pragma once

#include <string>
#include <string_view>

namespace engine {

// Where the player's language says how it writes "1,234.5"
void WriteNumbersLike(const std::string* (*example)());

// A number that a player has read or typed, in plain digits: "1.234,5" is 1234.5 in German.
std::string PlainNumber(std::string_view written);

// Whether its separators part thousands: those of "1,500" do, that of "1,5" doesn't.
bool HasThousands(std::string_view written);

}  // namespace engine
