// The war of the continents.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupCVC : public BackPopup {};

}  // namespace ostravel
