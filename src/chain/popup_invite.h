// The campaign without its packages, with an invitation card.
#pragma once

#include "chain/popup_invite_klaytn.h"

namespace ostravel {

class PopupInvite : public PopupInviteKlaytn {};

class PopupInviteFriends : public BackPopup {};

}  // namespace ostravel
