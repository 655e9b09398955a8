// Whether players can read what is drawn: the pixels of the letters against those behind them,
// whichever template, code or server gave both their colours.
#pragma once

#include "engine/draw/text.h"

namespace harness {

// The part of the screen that a text's letters cover, as far as they are seen.
engine::Rect Letters(const engine::Text& text);

// The texts of the front window that nobody can read; "" when there are none. What something
// covers or dims, or what still fades in, isn't judged.
std::string Illegible();

}  // namespace harness
