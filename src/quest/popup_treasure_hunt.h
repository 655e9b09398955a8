// The treasure hunt for crystals.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupTreasureHunt : public Popup {};

}  // namespace ostravel
