// The whole map of the continents' war.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupCVCWorldMap : public Popup {};

}  // namespace ostravel
