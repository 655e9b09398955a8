// The lesson that runs now. It stands on the lessons' overlay.
#pragma once

#include "state/forward.h"

namespace ostravel {

class TutorialControl : public Component {
 public:
  virtual void ProcessMarch(const Ref<FieldObject>& target) = 0;  // played without the server
};

}  // namespace ostravel
