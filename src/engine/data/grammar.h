// What a language asks of a sentence once its names and numbers are known: word forms for numbers,
// and Korean particles. Format takes care of both.
#pragma once

#include "engine/data/text.h"

namespace engine::grammar {

// The form that goes with a number, and "#" in it the number itself: "# hour|# hours". Two forms
// are for 1 and for all else; five, as in Arabic, for 1, 2, 3 to 10, 11 to 99, and all else.
std::string FormFor(const Argument& number, std::string_view forms);

// Adds words to a sentence. A Korean particle that is written both ways, as "을(를)", becomes the
// form that goes with the sound before the particle.
void Add(std::string& sentence, std::string_view words);

}  // namespace engine::grammar
