// The bar with the kingdom's resources and crystals.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class PanelResource : public UI {
 public:
  void SetCrystal();
};

}  // namespace ostravel
