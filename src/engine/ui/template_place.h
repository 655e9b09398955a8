// Where a template's objects stand and how large they are, in words.
#pragma once

#include "engine/ui/attributes.h"
#include "engine/ui/template.h"

namespace engine {

enum class Side : uint8_t { kOpen, kLow, kMiddle, kHigh, kFill };

struct Axis {
  Side side = Side::kOpen;
  float size = -1;  // none given
  float shift = 0;  // inwards from the side's edge, or from the middle to the right and up
  float low = 0, high = 0;
};

// at="top left"
void ReadSides(Attributes& attributes, Axis& x, Axis& y);
// Reads all of an object's place, and adds to `work` what puts the object there.
void ReadPlace(Attributes& attributes, const Class* around, bool root, bool instance,
               std::vector<TagWork>& work);

}  // namespace engine
