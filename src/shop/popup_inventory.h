// The player's bag.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupInventory : public MainPopup {};

}  // namespace ostravel
