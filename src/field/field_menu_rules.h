// What the menu of the map offers for an object or march, and where it stands: by what it is, and
// what its holder is to the player.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct MenuRules {
  static constexpr float kLowestHeader = 156;

  static List<std::string> ButtonsFor(const FieldObject& o);
  static List<std::string> ButtonsFor(const MarchObject& m);
  static Vec2 Offset(const FieldObject& o);             // of the menu from the anchor cell
  static float HeaderHeight(const FieldObject* o);      // none: of a march
  static Ref<TaskData> TroopsAt(const FieldObject& o);  // the player's own that help there
};

}  // namespace ostravel
