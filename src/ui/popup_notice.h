// News that run through a strip, one after another.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupNotice : public Over {
 public:
  void SetMessage(const std::string& msg, int loopCnt);
};

}  // namespace ostravel
