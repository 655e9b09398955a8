// Invitations and their rewards.
#pragma once

#include "ui/popup.h"

namespace ostravel {

class PopupInviteKlaytn : public MainPopup {};

}  // namespace ostravel
