#include "chain/popup_invite.h"

namespace ostravel {

FIELDS(PopupInvite, PopupInviteKlaytn)
FIELDS(PopupInviteFriends, BackPopup)

}  // namespace ostravel
