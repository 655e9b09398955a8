// An alliance: the player's own, or another one to look at.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupAlliance : public MainPopup {
 public:
  std::string allianceId;  // empty for the player's own

  void SetAllianceId(const std::string& id) { allianceId = id; }
};

}  // namespace ostravel
