// The opening scene has no other interface than its own.
#pragma once

#include "ui/ui.h"

namespace ostravel {

class UITutorialActing : public UI {
 public:
  void Start() override;
};

}  // namespace ostravel
