// The private set of fonts behind all labels.
#pragma once

#include <pango/pangocairo.h>

#include "engine/draw/text.h"

namespace engine::fonts {

// Frees what Pango hands out.
template <class T>
struct Release {
  void operator()(T* object) const { g_object_unref(object); }
};
template <class T>
using Held = std::unique_ptr<T, Release<T>>;

// Each paragraph runs as its first letter does, or all paragraphs from the right.
PangoContext* Context(bool from_right = false);
int Generation();  // grows when folders, language or renderer change: every label is set anew
void Renew();      // the renderer lost the pictures of all texts
bool RightToLeft();
// The family with the Chinese characters of the language; "" where it isn't written in them.
const std::string& Han();
// The font's family with its stand-ins, at a size in pixels.
PangoFontDescription* Describe(const Font& font, float pixels, int weight);
float CapitalHeight(const Font& font);  // of a letter of size 1

}  // namespace engine::fonts
