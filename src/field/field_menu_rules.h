// The rules for the map's menu: its buttons for an object or march, which depend on the kind of
// object and on whether its holder is a friend or an enemy, and its place.
#pragma once

#include "state/forward.h"

namespace ostravel {

struct MenuRules {
  static constexpr float kLowestHeader = 156;

  static List<std::string> ButtonsFor(const FieldObject& o);
  static List<std::string> ButtonsFor(const MarchObject& m);
  static Vec2 Offset(const FieldObject& o);         // of the menu from the anchor cell
  static float HeaderHeight(const FieldObject* o);  // none: of a march
  // The player's own troops that help at this object.
  static Ref<TaskData> TroopsAt(const FieldObject& o);
};

}  // namespace ostravel
