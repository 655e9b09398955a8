// Checks whether drawn texts are readable, by comparing their pixels with those behind them.
#pragma once

#include "engine/draw/text.h"

namespace harness {

// The visible part of a text's letters on the screen.
engine::Rect Letters(const engine::Text& text);

// Lists texts of the front window with too little contrast, or returns "". Ignores texts that are
// covered, dimmed or fading in.
std::string Illegible();

}  // namespace harness
