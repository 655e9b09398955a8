// Moves the kingdom to another place of the map.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupMoveKingdom : public Over {
 public:
  // 0 with the item, 1 to 3 with the skill of that level, 4 with the item into the alliance's land.
  int teleportLevel = 0;

  void SetTeleportType(int level) { teleportLevel = level; }
  void SetAllianceTeleport() { teleportLevel = 4; }
};

}  // namespace ostravel
