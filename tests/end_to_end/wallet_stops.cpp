// The wallet's windows on the tour.
#include "chain/popup_nft_address.h"
#include "chain/popup_select_nft_proj.h"
#include "chain/popup_wallet_activity.h"
#include "chain/popup_wallet_info.h"
#include "end_to_end/tour.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

const Stop info{"PopupWalletInfo", [] { Core::ui()->Popup<PopupWalletInfo>(); }};
const Stop activity{"PopupWalletActivity", [] { Core::ui()->Popup<PopupWalletActivity>(); }};
const Stop collections{"PopupSelectNftProj", [] { Core::ui()->Popup<PopupSelectNftProj>(); }};
const Stop address{"PopupNFTAddress", [] { Core::ui()->Popup<PopupNFTAddress>(); }};

}  // namespace
}  // namespace ostravel
