// The wallet's windows on the tour.
#include "chain/panel_nft_package.h"
#include "chain/popup_dsa_pledging.h"
#include "chain/popup_exchange.h"
#include "chain/popup_invite.h"
#include "chain/popup_mint_item.h"
#include "chain/popup_mint_resources.h"
#include "chain/popup_nft_address.h"
#include "chain/popup_select_nft_proj.h"
#include "chain/popup_tier_bonus.h"
#include "chain/popup_use_invite.h"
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
const Stop tiers{"PopupTierBonus", [] { Core::ui()->Popup<PopupTierBonus>()->SetTier(2); }};
const Stop pledges{"PopupDsaPledging", [] { Core::ui()->Popup<PopupDsaPledging>(); }};
const Stop pledge{"PopupDsaPledgingProceed", [] {
                    Core::ui()->Popup<PopupDsaPledgingProceed>()->SetData("PLEDGE", 12500, {});
                  }};
const std::string key = "0x1f0e3dad99908345f7439f8ffabdffc49a1e2d3c";
const Stop osva{"PopupExchange",
                [] { Core::ui()->Popup<PopupExchange>()->SetData(12.5, key, {}, true, false); }};
const Stop wrapped{"PopupExchange",
                   [] { Core::ui()->Popup<PopupExchange>()->SetData(12.5, key, {}, true, true); }};
const Stop zod{"PopupExchange",
               [] { Core::ui()->Popup<PopupExchange>()->SetData(2500, key, {}, false, false); }};
const Stop skins{"PopupMintItem", [] { Core::ui()->Popup<PopupMintItem>(); }};
const Stop packs{"PopupMintResources",
                 [] { Core::ui()->Popup<PopupMintResources>()->OnClickResources(1); }};
const Stop package{"PopupPackageInfo",
                   [] { Core::ui()->Popup<PopupPackageInfo>()->SetData("18120010103"); }};
const Stop campaign{"PopupInviteKlaytn", [] { Core::ui()->Popup<PopupInviteKlaytn>(); }};
const Stop milestones{"PopupInviteKlaytn",
                      [] { Core::ui()->Popup<PopupInviteKlaytn>()->selectedTabIndex = 1; }};
const Stop offers{"PopupInviteKlaytn",
                  [] { Core::ui()->Popup<PopupInviteKlaytn>()->selectedTabIndex = 2; }};
const Stop invitations{"PopupInvite", [] { Core::ui()->Popup<PopupInvite>(); }};
const Stop friends{"PopupInviteFriends", [] { Core::ui()->Popup<PopupInviteFriends>(); }};
const Stop cards{"PopupUseInvite", [] { Core::ui()->Popup<PopupUseInvite>(); }};

}  // namespace
}  // namespace ostravel
