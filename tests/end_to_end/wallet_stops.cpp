// The tour's stops at the wallet.
#include "chain/panel_nft_package.h"
#include "chain/panel_profile_nft.h"
#include "chain/panel_profile_resources.h"
#include "chain/popup_dsa_pledging.h"
#include "chain/popup_exchange.h"
#include "chain/popup_invite.h"
#include "chain/popup_mint_item.h"
#include "chain/popup_mint_resources.h"
#include "chain/popup_nft_address.h"
#include "chain/popup_select_nft_proj.h"
#include "chain/popup_tier_bonus.h"
#include "chain/popup_use_invite.h"
#include "chain/popup_use_nft_item.h"
#include "chain/popup_wallet_activity.h"
#include "chain/popup_wallet_info.h"
#include "end_to_end/tour.h"
#include "net/api_wallet.h"
#include "profile/popup_kingdom_profile.h"
#include "services/common.h"
#include "services/core.h"
#include "services/time_manager.h"
#include "state/core_records.h"
#include "state/data_manager.h"
#include "ui/popup_message.h"
#include "ui/tabs.h"
#include "ui/ui_manager.h"

namespace ostravel {
namespace {

// Opens the profile, and calls `then` with it half a second later.
void InProfile(std::function<void(PopupKingdomProfile&)> then) {
  // The window is opened right away but used later, so the callback is held by value: this
  // function has returned by the time the timer fires.
  Core::ui()->Popup<PopupKingdomProfile>();
  Core::time()->Invoke(Handler::Detached([then] {
                         // The profile is looked up again instead of kept from the Popup call. If
                         // it has gone within the half second, the lookup gives null and `then` is
                         // skipped silently.
                         if (auto profile = Core::ui()->Get<PopupKingdomProfile>()) then(*profile);
                       }),
                       0.5);
}
// Opens a window that needs a linked wallet, unless the player has left for the title.
std::function<void()> Linked(std::function<void()> then) {
  // Nothing runs when a stop is defined. This builds a closure, and the wallet request and the
  // timer start when the stop is played.
  return [then] {
    APIService::GetWalletInfo();
    Core::time()->Invoke(Handler::Detached([then] {
                           // Tested when the timer fires, not when it is set, so leaving during
                           // the wait cancels the window. The wait is a fixed 0.5 s, and the
                           // outcome of the wallet request is not looked at here.
                           if (Data()->kingdom) then();
                         }),
                         0.5);
  };
}
// Shows one tab of the wallet panel inside the profile, where `index` is the position handed to
// the panel's Select.
std::function<void()> Tab(int index) {
  return [index] {
    InProfile([](auto& profile) { profile.mPopupBase->SetSelectTabIdx(1); });
    // Both timers start together: the profile switches to its tab 1 at 0.5 s and the wallet tab is
    // picked at 2 s, which leaves the panel 1.5 s to appear. If it is not found by then, no tab is
    // selected.
    Core::time()->Invoke(Handler::Detached([index] {
                           if (auto wallet = Find<PanelProfileNFT>()) wallet->Select(index);
                         }),
                         2);
  };
}

const Stop tokens{"PanelNFTResources", Tab(0)};
const Stop dressed{"PanelNFTSkin", Tab(3)};
const Stop packed{"PanelNFTPackage", Tab(4)};
const Stop purse{"PanelNFTDST", Tab(5)};
const Stop page{"PanelProfileResources", [] {
                  APIService::GetWalletInfo();
                  InProfile([](auto& profile) {
                    // Emptied first, so that the resources panel does not share the container with
                    // what the profile had put there.
                    UI::ClearChildren(profile.traContent);
                    Core::ui()->AddPanel<PanelProfileResources>(profile.traContent);
                  });
                }};
const Stop item{"PopupUseNftItem", Linked([] {
                  // Just the item code is filled in; the other fields keep what Make gives them.
                  auto token = Make<NftItemData>();
                  token->itemCode = 10101021;
                  Core::ui()->Popup<PopupUseNftItem>()->Set(token);
                })};
const Stop gift{"PopupUseResourceNFT", Linked([] {
                  auto token = Make<ResourceNftData>();
                  token->itemCode = 10101021, token->tokenId = 470012, token->status = 7;
                  Core::ui()->Popup<PopupUseResourceNFT>()->Set(token);
                })};
const Stop info{"PopupWalletInfo", Linked([] { Core::ui()->Popup<PopupWalletInfo>(); })};
// From here on the windows open at once, with no wallet request, delay or kingdom test.
const Stop activity{"PopupWalletActivity", [] { Core::ui()->Popup<PopupWalletActivity>(); }};
const Stop collections{"PopupSelectNftProj", [] { Core::ui()->Popup<PopupSelectNftProj>(); }};
const Stop address{"PopupNFTAddress", [] { Core::ui()->Popup<PopupNFTAddress>(); }};
const Stop tiers{"PopupTierBonus", [] { Core::ui()->Popup<PopupTierBonus>()->SetTier(2); }};
const Stop pledges{"PopupDsaPledging", [] { Core::ui()->Popup<PopupDsaPledging>(); }};
const Stop pledge{"PopupDsaPledgingProceed", [] {
                    Core::ui()->Popup<PopupDsaPledgingProceed>()->SetData("PLEDGE", 12500, {});
                  }};
// Shared by the exchange stops and the mint check. The lambdas use it without capturing it because
// it has static storage.
const std::string key = "0x1f0e3dad99908345f7439f8ffabdffc49a1e2d3c";
const Stop osva{"PopupExchange",
                [] { Core::ui()->Popup<PopupExchange>()->SetData(12.5, key, {}, true, false); }};
// Differs from the stop above in the last flag alone.
const Stop wrapped{"PopupExchange",
                   [] { Core::ui()->Popup<PopupExchange>()->SetData(12.5, key, {}, true, true); }};
const Stop zod{"PopupExchange",
               [] { Core::ui()->Popup<PopupExchange>()->SetData(2500, key, {}, false, false); }};
const Stop check{"PopupMessage", [] {
                   // The key is 0x and 40 hex digits; 24 more make 64, the length of a 32-byte
                   // hash, so the message is laid out with a full-length value.
                   const std::string hash = key + "c0ffee99400abcdef1f0e3da";
                   Core::ui()->Popup<PopupMessage>()->Confirm(
                       Common::GetI2Text("mint_check"),
                       Common::GetI2Text("mint_check_confirm", hash), {});
                 }};
const Stop skins{"PopupMintItem", [] { Core::ui()->Popup<PopupMintItem>(); }};
const Stop packs{"PopupMintResources",
                 [] { Core::ui()->Popup<PopupMintResources>()->OnClickResources(1); }};
// The id is passed as text; as a number, 18120010103 would not fit in 32 bits.
const Stop package{"PopupPackageInfo",
                   [] { Core::ui()->Popup<PopupPackageInfo>()->SetData("18120010103"); }};
const Stop campaign{"PopupInviteKlaytn", [] { Core::ui()->Popup<PopupInviteKlaytn>(); }};
// The tab index is assigned after Popup has returned the window; the campaign stop leaves it at
// its initial value.
const Stop milestones{"PopupInviteKlaytn",
                      [] { Core::ui()->Popup<PopupInviteKlaytn>()->selectedTabIndex = 1; }};
const Stop offers{"PopupInviteKlaytn",
                  [] { Core::ui()->Popup<PopupInviteKlaytn>()->selectedTabIndex = 2; }};
const Stop invitations{"PopupInvite", [] { Core::ui()->Popup<PopupInvite>(); }};
const Stop friends{"PopupInviteFriends", [] { Core::ui()->Popup<PopupInviteFriends>(); }};
const Stop cards{"PopupUseInvite", [] { Core::ui()->Popup<PopupUseInvite>(); }};

}  // namespace
}  // namespace ostravel
