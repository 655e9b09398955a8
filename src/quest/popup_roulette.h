// The wheel of fortune.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupRoulette : public Popup {};

}  // namespace ostravel
