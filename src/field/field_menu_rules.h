// Decides which buttons the map's menu has for an object or march, depending on its kind and
// whether its holder is a friend or an enemy, and where the menu is placed.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct MenuRules {
  static constexpr float kLowestHeader = 156;

  static List<std::string> ButtonsFor(const FieldObject& o);
  static List<std::string> ButtonsFor(const MarchObject& m);
  static Vec2 MenuOffset(const FieldObject& o);     // of the menu from the anchor cell
  static float HeaderHeightAboveObject(const FieldObject* o);  // null for a march
  // The player's own troops that help at this object.
  static Ref<TaskData> TroopsAt(const FieldObject& o);
};

}  // namespace ostravel
