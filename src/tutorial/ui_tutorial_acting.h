// The opening scene's interface: nothing of the main screen shows there.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class UITutorialActing : public UI {
 public:
  void Start() override;
};

}  // namespace ostravel
