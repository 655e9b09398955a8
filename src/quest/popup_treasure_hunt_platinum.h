// The treasure hunt for blue crystals.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupTreasureHuntPlatinum : public Popup {};

}  // namespace ostravel
