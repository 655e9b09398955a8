// Joins words and numbers with the signs that the player's language puts between them.
#pragma once

#include "engine/data/text.h"

namespace ostravel::punctuation {

std::string Labeled(const std::string& label, const std::string& value);  // "Owner: Ada"
std::string Noted(const std::string& text, const std::string& note);      // "Open (01:00:00)"
std::string Bracketed(const std::string& text);                           // "(Winter Feast)"
std::string Listed(const std::string& text, const std::string& more);     // "bread, salt"
std::string Dashed(const std::string& text, const std::string& more);     // "Hard - Wave 3"
std::string Percent(const engine::Argument& number, std::string_view format = "0");  // "12.5%"

}  // namespace ostravel::punctuation
