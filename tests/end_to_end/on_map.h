// A guest on the world map, and steps that many tests need.
#pragma once

#include <functional>

#include "end_to_end/in_city.h"
#include "state/field_object.h"

namespace ostravel {

class OnMap : public InCity {
 protected:
  void SetUp() override;  // waits until the clouds are gone
  bool isAlone = false;   // keeps neighbours away from fields and monsters

  // The nearest object of this code or kind. The server places all kinds near a new kingdom.
  Ref<FieldObject> Near(int code);
  Ref<FieldObject> Nearest(const std::function<bool(const FieldObject&)>& fits);
  // Creates a shrine far from everything else, and shows it. Its siege stays in `phase` for a
  // while.
  Ref<FieldObject> Shrine(int code, const char* phase = "open", const char* more = "");
  Ref<FieldObject> Castle();  // of the player
  // Moves the view so that nothing covers the cell, and taps it.
  void TapCell(int x, int y);
  void TapObject(const Ref<FieldObject>& fo) { TapCell(fo->x(), fo->y()); }
};

}  // namespace ostravel
