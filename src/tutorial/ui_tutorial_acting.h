// The main screen of the opening scene, with only its own buttons.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class UITutorialActing : public UI {
 public:
  void Start() override;
};

}  // namespace ostravel
