// Reads the position and size of a template's objects.
#pragma once

#include "engine/ui/attributes.h"
#include "engine/ui/template.h"

namespace engine {

enum class Side : uint8_t { kOpen, kLow, kMiddle, kHigh, kFill };

struct Axis {
  Side side = Side::kOpen;
  float size = -1;  // -1 if none is given
  float shift = 0;  // inwards from the edge, or right and up from the middle
  float low = 0, high = 0;
};

// at="top left"
void ReadAlignment(Attributes& attributes, Axis& x, Axis& y);
// Reads all attributes for the placement, and adds the function that applies it to `work`.
void ReadPlace(Attributes& attributes, const Class* around, bool root, bool instance,
               std::vector<TagWork>& work);

}  // namespace engine
