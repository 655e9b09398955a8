// The main screen's upper edge: who the player is, and what the kingdom owns.
#pragma once

#include "ui/panel_resource.h"

namespace ostravel {

class PanelTop : public UI {
 public:
  Ptr<PanelResource> panelResource;
  void Restore();  // resource effects fly to this bar again
};

}  // namespace ostravel
