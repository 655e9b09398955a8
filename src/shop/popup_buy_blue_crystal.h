// Packages of blue crystals.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupBuyBlueCrystal : public BackPopup {};

}  // namespace ostravel
