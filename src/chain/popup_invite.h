// The campaign without its packages, and a card to show.
#pragma once

#include "chain/popup_invite_klaytn.h"

namespace ostravel {

class PopupInvite : public PopupInviteKlaytn {};

class PopupInviteFriends : public BackPopup {};

}  // namespace ostravel
