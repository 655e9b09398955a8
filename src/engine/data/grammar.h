// What a language asks of a sentence once its names and numbers are known: word forms for numbers,
// and Korean particles. Format takes care of both.
#pragma once

#include "engine/data/text.h"

namespace engine::grammar {

// Marks the forms in a text with the rule of its language, as in "{0r|# день|# дня|# дней}". So
// they keep it where the text stands in for one that another language lacks.
std::string Signed(std::string_view text, std::string_view language);

// Whether a place holds forms, "|# day|# days" or "r|# день|...", and no format.
bool IsForms(std::string_view place);

// The form that goes with a number, and "#" in it the number itself: "|# hour|# hours". Most
// languages have one for 1 and one for all else. French takes the first for 0, too. Russian and
// Ukrainian have three, for 1 and 21, for 2 to 4 and 22, and for all else; Arabic has five, for 1,
// 2, 3 to 10, 11 to 99, and all else.
std::string FormFor(const Argument& number, std::string_view forms);

// Adds words to a sentence. A Korean particle that is written both ways, as "을(를)", becomes the
// form that goes with the sound before the particle.
void Add(std::string& sentence, std::string_view words);

}  // namespace engine::grammar
