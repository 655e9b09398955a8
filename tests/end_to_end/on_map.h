// A guest who has just arrived on the world map, and what every test does there.
#pragma once

#include <functional>

#include "end_to_end/in_city.h"
#include "state/field_object.h"

namespace ostravel {

class OnMap : public InCity {
 protected:
  void SetUp() override;  // through the clouds, until they are gone
  bool isAlone = false;   // no neighbour comes first to a field or monster

  // The nearest object of the code, or that fits; the server has all kinds near a new kingdom.
  Ref<FieldObject> Near(int code);
  Ref<FieldObject> Nearest(const std::function<bool(const FieldObject&)>& fits);
  // Puts a shrine far from everything else, and the view goes there. The siege stays in its phase
  // for a while.
  Ref<FieldObject> Shrine(int code, const char* phase = "open", const char* more = "");
  Ref<FieldObject> Castle();  // the player's own
  // Brings a cell into the middle of the view, where nothing covers it, and taps the cell.
  void TapCell(int x, int y);
  void TapObject(const Ref<FieldObject>& fo) { TapCell(fo->x(), fo->y()); }
};

}  // namespace ostravel
