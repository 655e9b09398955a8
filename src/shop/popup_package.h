// The shop of packages.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupPackage : public MainPopup {};

}  // namespace ostravel
