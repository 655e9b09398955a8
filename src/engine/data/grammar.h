// Plural forms and Korean particles. Format applies both.
#pragma once

#include "engine/data/text.h"

namespace engine::grammar {

// Marks the plural forms in a text with the rule of its language, as in "{0r|# день|# дня|# дней}",
// so that they are right if the text is used as a fallback for another language.
std::string MarkPluralForms(std::string_view text, std::string_view language);

// Whether a placeholder contains plural forms, "|# day|# days" or "r|# день|...", and no number
// format.
bool HasPluralForms(std::string_view place);

// Chooses the form for a number, and inserts the number for "#": "|# hour|# hours". Most languages
// have a form for 1 and one for all else. French uses the first for 0, too. Russian and Ukrainian
// have three: for 1 and 21, for 2 to 4 and 22, and for all else. Arabic has five: for 1, 2, 3 to
// 10, 11 to 99, and all else.
std::string ChooseAndFillPluralForm(const Argument& number, std::string_view forms);

// Appends text to a sentence. A Korean particle with both forms, such as "을(를)", is replaced by
// the form that fits the previous sound.
void Add(std::string& sentence, std::string_view words);

}  // namespace engine::grammar
