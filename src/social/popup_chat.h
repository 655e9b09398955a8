// All chats.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupChat : public MainPopup {
 public:
  std::string defaultChannel;  // the one that shows first
};

}  // namespace ostravel
