// The mail box.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupMail : public MainPopup {};

}  // namespace ostravel
