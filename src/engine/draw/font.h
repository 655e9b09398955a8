// The game's own set of fonts for all labels.
#pragma once

#include <pango/pangocairo.h>

#include "engine/draw/text.h"

namespace engine::fonts {

// Deleter for Pango's objects.
template <class T>
struct Release {
  void operator()(T* object) const { g_object_unref(object); }
};
template <class T>
using Held = std::unique_ptr<T, Release<T>>;

// Paragraphs run in the direction of their first letter, or all from right to left.
PangoContext* Context(bool from_right = false);
// changes with folders, language and renderer: then every label is laid out again
int Generation();
void Renew();  // the renderer has lost the pictures of all texts
bool IsRightToLeft();
// The font family for the language's Chinese characters; "" for other scripts.
const std::string& FamilyIfChineseOrJapanese();
// The font with its fallbacks, at a size in pixels.
PangoFontDescription* NewDescription(const Font& font, float pixels, int weight);
float CapitalHeightRatio(const Font& font);  // for a size of 1

}  // namespace engine::fonts
