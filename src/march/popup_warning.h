// Who marches against the player; each alarm can be silenced.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupWarning : public BackPopup {};

}  // namespace ostravel
